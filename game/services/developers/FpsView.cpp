/*
 * Each frame's time feeds two running averages, one plain and one of its power; Write turns both
 * back into rates. It prints nothing until Show has given it a service with a record.
 */
#include "game/services/developers/FpsView.h"

#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/core/Time.h"
#include "engine/picture/Graphics.h"
#include "game/services/SystemService.h"

namespace Pelko::HyperCasual {

COMPONENT(FpsView);

void FpsView::Show(SystemService& systemService) {
  systemService_ = &systemService;
  SetVisible(true);
}
void FpsView::Hide() { SetVisible(false); }
bool FpsView::Visible() const { return text && text->IsEnabled(); }

void FpsView::SetVisible(bool visible) {
  if (text) text->SetEnabled(visible);
  if (background) background->SetEnabled(visible);
}

void FpsView::OnFrame() {
  const float now = Time::RealDelta();
  if (now <= 0) return;
  // The first frame counts whole; at a weight of 0.05, 0.02 s would start as 0.001 s and read as
  // 1000.
  const float weight = frameTime_ > 0 ? Clamp01(interpolation) : 1;
  frameTime_ += (now - frameTime_) * weight;
  // High powers let long frames dominate: after steady 0.01 s, one of 0.1 s gives about 69 for AVG
  // but 14.5 for SPK.
  frameTimePowered_ += (std::pow(now, spikePower) - frameTimePowered_) * weight;
  if (Visible()) Write();
}

void FpsView::Write() {
  const SystemService::SaveData* record = systemService_ ? systemService_->Record() : nullptr;
  if (!record) return;
  const Vec2 screen = Graphics::ScreenSize();
  text->SetText(fmt::format("AVG: {:.1f}\nSPK: {:.1f}\n{:.0f}x{:.0f}({})\nadT: {:.1f}\naa{} cs{} pFPS:{:.0f}",
                            1 / frameTime_, 1 / std::pow(frameTimePowered_, 1 / spikePower), screen.x, screen.y,
                            record->urpDpi, systemService_->InterstitialTimer(), record->msaa,
                            record->shadowCascadeEnabled ? 1 : 0, 1 / Time::Step()));
}

}  // namespace Pelko::HyperCasual
