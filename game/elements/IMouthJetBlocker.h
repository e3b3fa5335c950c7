// Something on a person, a costume for example, that keeps the mouth shut: no jet of water or fire comes out.
#pragma once

namespace Doduva::Bola {

class IMouthJetBlocker {
 public:
  virtual ~IMouthJetBlocker() = default;
  virtual bool BlocksMouthJet() const = 0;
};

}  // namespace Doduva::Bola
