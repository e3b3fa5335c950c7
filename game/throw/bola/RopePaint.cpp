/*
 * Colours a line renderer through a property block and leaves the material itself as it is. Tint
 * and blink are stored, and Refresh works out the colour from them and the material after each
 * change. Begin has to come first: before it a material is dropped, while a tint or blink is kept
 * until a later Refresh. The tuning is kept by pointer and must outlive the blinking.
 */
#include "game/throw/bola/RopePaint.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/rope/RopeBlinkMath.h"
#include "game/throw/bola/RopeLookTuning.h"

namespace Doduva::Bola {

void RopePaint::Begin(LineRenderer& rope, const RopeLookTuning& tuning) {
  rope_ = &rope;
  tuning_ = &tuning;
}

void RopePaint::SetMaterial(std::shared_ptr<Material> material) {
  if (!material || !rope_) return;
  rope_->SetMaterial(std::move(material));
  Refresh();
}

void RopePaint::SetTint(Color tint) {
  tint_ = tint;
  Refresh();
}

void RopePaint::StartBlink(float seconds) {
  blinkSeconds_ = seconds;
  blinkTime_ = 0;
  isBlinking_ = true;
  Refresh();
}

void RopePaint::StopBlink() {
  if (!isBlinking_) return;
  isBlinking_ = false;
  Refresh();
}

void RopePaint::Tick() {
  if (!isBlinking_) return;
  blinkTime_ += Time::RealDelta();
  // The Refresh below still runs in the tick that ends the blink, or the rope would keep its last
  // brightness.
  if (blinkSeconds_ > 0 && blinkTime_ >= blinkSeconds_) isBlinking_ = false;
  Refresh();
}

void RopePaint::Refresh() {
  if (!rope_) return;
  if (!Sim::RopeBlinkMath::NeedsPropertyBlock(tint_.has_value(), isBlinking_)) return rope_->SetBlock({});
  // Taken from the material and not from the block, or tint and blink would multiply onto their
  // own last result.
  Color color = BaseColorOf(rope_->FirstMaterial().get()) * tint_.value_or(Color::White);
  if (isBlinking_) {
    const float wave = Sim::RopeBlinkMath::Wave01(blinkTime_, tuning_->ropeBlinkFrequency);
    color = Shade(color,
                  Sim::RopeBlinkMath::Intensity(tuning_->ropeBlinkMinIntensity, tuning_->ropeBlinkMaxIntensity, wave));
  }
  // Starts from the present block, so that other properties in it stay.
  PropertyBlock block = rope_->Block();
  block.SetColor("_BaseColor", color);
  rope_->SetBlock(std::move(block));
}

Color RopePaint::BaseColorOf(const Material* material) {
  if (!material) return Color::White;
  for (const char* name : {"_BaseColor", "_Color"})
    if (material->Has(name)) return material->GetColor(name);
  return Color::White;
}

Color RopePaint::Shade(Color color, float factor) {
  return {color.r * factor, color.g * factor, color.b * factor, color.a};
}

}  // namespace Doduva::Bola
