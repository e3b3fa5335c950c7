/*
 * Puts one person from a pool of prefabs at each anchor that a derived class names. At creation
 * the picks are drawn for as many places as there are, and Spawn then checks them, instantiates,
 * names and reports each person to the derived class through Arrived.
 */
#include "game/people/kinds/BodyTypeSpawner.h"

#include "engine/core/Log.h"
#include "game/animals/fish/FishingMath.h"

namespace Doduva {

void BodyTypeSpawner::OnCreate() {
  Spawn(FishingMath::AssignBodyTypes(static_cast<int>(Anchors().size()), static_cast<int>(bodyPrefabs.size())));
}

void BodyTypeSpawner::Complain(const std::string& text) const { Log::Error("[" + Type().name + "] " + text, this); }

void BodyTypeSpawner::Spawn(const std::vector<int>& bodyPicks) {
  const std::vector<SceneObject*> anchors = Anchors();
  const auto [prefix, nobody] = Words();
  if (bodyPrefabs.empty() || anchors.empty())
    return Complain(Owner().Name() + ": 体型プレハブ/スロットが未配線です（" + nobody + "）");
  if (bodyPicks.size() != anchors.size())
    return Complain(
        fmt::format("{}: 抽選数 {} が スロット数 {} と一致しません", Owner().Name(), bodyPicks.size(), anchors.size()));

  std::string text = "[" + Type().name + "] 体型: ";
  for (std::size_t i = 0; i < anchors.size(); ++i) {
    // Only this place stays empty; the index moves on, so the others keep their picks.
    if (!anchors[i]) {
      Complain(fmt::format("{}: slots[{}].anchor が未配線", Owner().Name(), i));
      continue;
    }
    // With a pool of five, a pick of 7 becomes 4.
    const int pick = Clamp(bodyPicks[i], 0, static_cast<int>(bodyPrefabs.size()) - 1);
    const SceneObject* prefab = bodyPrefabs[static_cast<std::size_t>(pick)].get();
    if (!prefab) {
      Complain(fmt::format("{}: bodyPrefabs[{}] が null", Owner().Name(), bodyPicks[i]));
      continue;
    }
    std::string type = prefab->Name();
    // With the prefix "BeamEnemy_", "BeamEnemy_Tall" becomes "Tall"; a name without the prefix
    // stays whole.
    if (const auto at = type.find(prefix); at != std::string::npos) type.erase(at, prefix.size());
    SceneObject& person = Instantiate(*prefab, anchors[i]->Position(), anchors[i]->Rotation(), anchors[i]);
    person.SetName(NameOf(i, type));
    // He hangs under the anchor, so his size is now the anchor's scale alone.
    person.SetLocalScale(1);
    Arrived(i, person, *prefab);
    text += type + (i + 1 < anchors.size() ? " / " : "");
  }
  lastAssignment_ = text;
  Log::Info(text, this);
}

}  // namespace Doduva
