/*
 * Fits the face to its model once, on creation, from baked values and from the bounds of both. The
 * face goes back to its baked pose and is scaled, then measured against the model and shifted
 * forward and up. If either can't be measured, or the shift is too large, it warns and leaves the
 * face at the baked position, already scaled.
 */
#include "game/things/faces/PropFaceRig.h"

#include "engine/core/Log.h"
#include "game/people/head/HeadFaceLayout.h"
#include "game/things/faces/PropFaceSet.h"

namespace Doduva::Bola {

using ActiveRagdoll::HeadFaceLayout;

COMPONENT(PropFaceRig);

const PropFaceEntry* PropFaceRig::ResolveEntry() const {
  const int index = set ? set->IndexOfPrefab(entryKey.get()) : -1;
  // Get counts round from both ends, so a −1 passed on would give the last entry instead of a
  // miss.
  return index < 0 ? nullptr : set->Get(index);
}

void PropFaceRig::Warn(std::string_view text) const {
  Log::Warning(fmt::format("[PropFaceRig] {}: {}", Owner().Name(), text), this);
}

void PropFaceRig::OnCreate() {
  if (!faceBaseBaked || !faceRoot || !modelRoot || !set) return;
  const PropFaceEntry* found = ResolveEntry();
  const PropFaceEntry entry = found ? *found : PropFaceEntry();
  faceRoot->SetLocalPosition(bakedFaceBaseLocalPos);
  faceRoot->SetLocalScale(bakedFaceBaseLocalScale *
                          HeadFaceLayout::FaceScaleFactor(bakedItemMaxDimension, set->faceSizeRatio, entry.faceScale));

  const Vec3 origin = Owner().Position(), up = Owner().Up(), forward = Owner().Forward();
  const auto model = HeadFaceLayout::TryMeasureItem(modelRoot.get(), origin, up, forward);
  if (!model) return Warn("モデルのレンダラが測れず顔を配置できない");
  // Measured only after the scale is set, so that the offsets fit the face at its final size.
  const auto face = HeadFaceLayout::TryMeasureFace(faceRoot.get(), origin, up, forward);
  if (!face) return Warn("顔のレンダラが測れず顔を配置できない");
  const auto [dUp, push] =
      HeadFaceLayout::SolveOffsets(*model, *face, entry.faceHeightBias, set->faceClearance + entry.faceForwardOffset);
  if (std::abs(push) > MaxFacePushMeters)
    return Warn(
        fmt::format("顔の前後移動量が異常（{:.3f}m）。基準位置のままにする（モデルの bounds が壊れている）", push));
  faceRoot->SetPosition(faceRoot->Position() + forward * push + up * dUp);
}

}  // namespace Doduva::Bola
