// The round curtain at the end of a cartoon: it closes round the face of somebody who is bound, waits for a moment and
// pops shut. It opens on whatever comes next.
#pragma once

#include <memory>

#include "engine/canvas/Canvas.h"
#include "game/Names.h"

namespace Engine {
class AudioClip;
}
namespace Doduva::Bola {
class IBindable;
}

namespace Doduva {

class Iris final : public Graphic {
 public:
  float shrinkSeconds = 0.35f, staySeconds = 0.35f, shutSeconds = 0.12f, openSeconds = 0.35f;
  std::shared_ptr<AudioClip> shutSe;
  FIELDS_AFTER(Graphic, shrinkSeconds, staySeconds, shutSeconds, openSeconds, shutSe)

  void CloseWithin(float seconds);            // it is shut when they are over, and begins as late as it can; 0: at once
  void Open();                                // nothing happens when it is
  float Opening() const { return opening_; }  // 0: shut, 1: nothing is covered

  void OnFrame() override;
  void Build(UiMesh& into) override;

 private:
  void LookAt(Bola::IBindable& target);
  Vec2 UsualCenter() const;
  float FullRadius() const;

  enum class Phase { Open, Closing, Opening };
  Phase phase_ = Phase::Open;
  float left_ = 0;  // s, of the phase
  float opening_ = 1;
  Ref<Bola::IBindable> target_;
  Vec2 center_{};         // canvas units from its own pivot
  float faceRadius_ = 0;  // canvas units
};

}  // namespace Doduva
