/*
 * Answers a coil's questions about the body it follows: the nodes come from the costume's bones,
 * all else from the person. Create takes only a full set of bones, yet each reference is tested
 * again at use, as its object may be gone by then.
 */
#include "game/people/shape/VisualBodyCurveSource.h"

#include "engine/core/SceneObject.h"
#include "game/people/figure/SuitVisualRetarget.h"

namespace Doduva::Bola {

std::shared_ptr<VisualBodyCurveSource> VisualBodyCurveSource::Create(ICoilFollowSource* person,
                                                                     ActiveRagdoll::SuitVisualRetarget* costume,
                                                                     const Bones& bones) {
  // The costume may be null; the bones are then read as they stand.
  if (!person || std::find(bones.begin(), bones.end(), nullptr) != bones.end()) return nullptr;
  auto source = std::make_shared<VisualBodyCurveSource>();
  source->person_ = person;
  source->costume_ = costume;
  std::copy(bones.begin(), bones.end(), source->bones_.begin());
  return source;
}

// Without the person these four fall back to false, a default rotation and zeros.
bool VisualBodyCurveSource::CoilFollowEnabled() const { return person_ && person_->CoilFollowEnabled(); }
Quat VisualBodyCurveSource::CoilRollReference() const { return person_ ? person_->CoilRollReference() : Quat(); }
float VisualBodyCurveSource::CoilRecenterWeight() const { return person_ ? person_->CoilRecenterWeight() : 0; }
float VisualBodyCurveSource::CoilRecenterBlendTime() const { return person_ ? person_->CoilRecenterBlendTime() : 0; }

ICoilFollowSource::BodyCurve VisualBodyCurveSource::GetBodyCurveNodes(std::span<Vec3, MaxNodes> nodes) {
  if (std::find(bones_.begin(), bones_.end(), nullptr) != bones_.end()) return {};
  if (costume_) costume_->Apply();  // the coil is laid before the costume takes over this frame's pose by itself
  const auto at = [this](int bone) { return bones_[static_cast<std::size_t>(bone)]->Position(); };
  // Seven bones make five nodes, from the feet up: each pair of feet and shins gives its middle,
  // then bones 4, 5 and 6 fill nodes 2, 3 and 4.
  nodes[0] = (at(0) + at(1)) * 0.5f;
  nodes[1] = (at(2) + at(3)) * 0.5f;
  for (int i = 2; i < 5; ++i) nodes[static_cast<std::size_t>(i)] = at(i + 2);
  return {5, 2};
}

}  // namespace Doduva::Bola
