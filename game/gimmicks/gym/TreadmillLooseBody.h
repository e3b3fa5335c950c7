// A treadmill that nobody runs on any more stands loose, and falls over when somebody flies into it.
#pragma once

#include "game/gimmicks/gym/TreadmillRunner.h"

namespace Doduva {

class TreadmillLooseBody : public Component {
 public:
  static constexpr bool Single = true;

  Ref<TreadmillRunner> runner;  // none: loose from the start
  float mass = 8;               // kg; as heavy as a real one nothing would move it
  FIELDS(runner, mass)

  void Wake();

  void OnStart() override;
};

}  // namespace Doduva
