// A machine that electric bolas work: each that binds or lands at it, or wraps it up, takes it one stage higher.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/elements/IElementBindReceiver.h"
#include "game/elements/IElementFieldListener.h"

namespace Doduva {

class ElementDevice : public Component, public Bola::IElementFieldListener, public Bola::IElementBindReceiver {
 public:
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  static constexpr bool Single = true;

  Vec3 boxCenter{0, 0.6f, 0};      // m from its object, with that one's pose; the floor at its feet counts, too
  Vec3 boxSize{2.6f, 1.6f, 2.2f};  // m, along the world's axes however it is turned
  float strikeMargin = 0.3f;       // m more on every side
  int maxStage = 3;
  FIELDS(boxCenter, boxSize, strikeMargin, maxStage)

  int Stage() const { return stage_; }              // 0 at first; never goes down
  int StrikeCount() const { return strikeCount_; }  // that raised it
  Bounds WorldBounds() const { return {Owner().PointToWorld(boxCenter), boxSize * 0.5f}; }
  Bounds StrikeBounds() const;
  void StretchBoxUp(float metres);  // the bottom stays

  // A bola at that point; each counts once. wrapsDevice: wherever the point lies.
  void Strike(int shotId, Vec3 point, const Element& element, bool wrapsDevice = false);
  void StrikePart(int shotId, Vec3 point, const Element& element);   // outside its box, though the bola has come down
  void Advance(const Element& element, Vec3 point, int shotId = 0);  // without asking; 0: by no bola

  void OnElementBindReaction(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementLanded(Bola::BolaView& bola, Vec3 point, const Element& element) override;
  void OnElementBindReaction(const Element& element, Vec3 point) override;

  void OnEnable() override;
  void OnDisable() override;

 protected:
  virtual bool AcceptsElement(Bola::BolaElementKind kind) const { return kind == Bola::BolaElementKind::Electric; }
  virtual bool BindWrapsDevice(const Bola::BolaView&) const { return false; }  // a bind that counts wherever it is
  virtual void BeforeStrikeAdvance() {}
  virtual int StagesForStrike(int /*stage*/) const { return 1; }  // that a bola gives one that stands there
  virtual void OnStageChanged(int stage, const Element& element, Vec3 point) = 0;
  virtual void OnStageCapped(const Element&, Vec3 /*point*/) {}  // struck at the highest stage

  bool PromoteStage(const Element& element, Vec3 point);  // by one, without a bola; false at the highest

 private:
  int handledShotId_ = 0;
  long lastAdvanceFrame_ = -1;
  int lastAdvanceShot_ = 0;
  int stage_ = 0, strikeCount_ = 0;
};

}  // namespace Doduva
