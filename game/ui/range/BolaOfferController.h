// Presents after clears: every few levels the player is given a new element, throws it in the try-out range and decides
// whether to take it along at once. It is theirs in any case, and never runs out.
#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/Names.h"
#include "game/elements/BolaElementKind.h"
#include "game/flow/CycleServices.h"
#include "game/ui/range/BolaOfferMath.h"

namespace Engine {
class AudioClip;
}
namespace Doduva {
class LevelTable;
class PlayData;
class ShootingRangeController;
}  // namespace Doduva
namespace Doduva::Bola {
class BolaConfig;
class BolaElementDefinition;
}  // namespace Doduva::Bola

namespace Doduva::UI {

class SpecialBolaHud;

class BolaOfferController : public Component, public IElementOffer {
 public:
  using Kind = Bola::BolaElementKind;
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;

  std::shared_ptr<Bola::BolaConfig> config;  // the launcher's unless set
  std::shared_ptr<AudioClip> fanfare;
  FIELDS(config, fanfare)

  bool IsShowing() const { return isShowing_; }  // an offer, or the preview of one
  void RestoreArmed() override;
  Routine CoRunPostClear() override;

  // For developers: the screen of the schedule's next element, each time another one. It grants nothing.
  void StartPreview();

  // For tools, while a preview is on the screen. False: there is none, or no such element.
  int PreviewElementCount();  // of the schedule; without one, of the catalog
  bool SwitchPreviewElement(int index);
  bool SwitchPreviewElement(Kind kind);
  bool NextPreviewElement() { return SwitchPreviewElement(NextPreview()); }
  bool ChooseForTest(bool equip);
  std::string DescribeState();

  static Bola::BolaOfferMath::Entries ResolveOfferEntries(const Bola::BolaConfig& config, const LevelTable* table);

 private:
  struct Places {  // what an offer needs of the scene
    SpecialBolaHud* hud;
    ShootingRangeController* range;
    Level* host;
    bool AreThere() const;
    std::string Describe() const;
  };
  static Places FindPlaces();
  std::shared_ptr<Bola::BolaConfig> ResolveConfig();
  bool IsGateOpen();
  std::vector<Kind> PreviewKinds();
  Element NextPreview();
  bool SwitchPreviewElement(const Element& element);
  Routine CoShow(Element element, Places places, int& choice);
  Routine CoRunPreview(Element element, Places places);

  bool isShowing_ = false;
  bool armedRestored_ = false;  // what was armed in the last run is armed again
  int restoredFor_ = -1;        // level index
  bool isFresh_ = false;        // equipped after the last level
  int previewCursor_ = 0;
};

}  // namespace Doduva::UI
