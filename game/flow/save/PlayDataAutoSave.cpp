/*
 * Turns both ways of leaving the app, a pause and a lost focus, into a telemetry notice and then a
 * save; coming back sends only a notice.
 */
#include "game/flow/save/PlayDataAutoSave.h"

#include "game/flow/Main.h"
#include "game/flow/save/PlayData.h"
#include "game/flow/telemetry/PlayTelemetry.h"

namespace Doduva {

COMPONENT(PlayDataAutoSave);

void PlayDataAutoSave::OnPause(bool paused) { paused ? Leave() : PlayTelemetry::NotifyAppReturn(); }
void PlayDataAutoSave::OnFocus(bool focused) { focused ? PlayTelemetry::NotifyAppReturn() : Leave(); }

void PlayDataAutoSave::Leave() {
  PlayTelemetry::NotifyAppLeave();
  if (PlayData* data = Main::PlayData()) data->Save();
}

}  // namespace Doduva
