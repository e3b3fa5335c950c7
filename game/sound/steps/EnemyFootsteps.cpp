/*
 * Watches the animated feet of walking people and plays a sound for each step that is due.
 * EnsureFor adds the component to the walkers of a level. Each late frame then checks whether the
 * person walks at all, lets both feet be judged by their height over the root, looks up the floor
 * below a foot that has landed and plays a clip for it. The limits on sounds and the memory of the
 * last clips are shared by all people, while floors already classified are remembered per person.
 */
#include "game/sound/steps/EnemyFootsteps.h"

#include <array>

#include "engine/base/Random.h"
#include "engine/core/Log.h"
#include "engine/core/PerRun.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/picture/Renderer.h"
#include "engine/sound/Sound.h"
#include "game/levels/FeatureKeys.h"
#include "game/levels/Level.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/sound/SeManager.h"
#include "game/sound/steps/EnemyFootstepSettings.h"
#include "game/sound/steps/FootstepThrottle.h"

namespace Doduva {

COMPONENT(EnemyFootsteps);

using ActiveRagdoll::ActiveRagdollController;
using ActiveRagdoll::RagdollPartId;
using ActiveRagdoll::RagdollWalker;

namespace {
constexpr const char* SettingsResourcePath = "EnemyFootstepSettings";

const AfterFirstScene install([] { Level::Started->Add(&EnemyFootsteps::EnsureFor); });

struct Crowd {  // what all people share
  FootstepThrottle throttle;
  // Indexed by the number of the FootSurface, so a further surface needs a further slot. −1:
  // nothing played yet.
  std::array<int, 3> lastClip{-1, -1, -1};  // by surface
  int played = 0, throttled = 0;
};
PerRun<Crowd> crowd;

const Material* MaterialOf(const Collider& floor) {
  const SceneObject& object = floor.Owner();
  // The renderer may sit above or below the collider in the scene; parents are preferred. Without
  // one the result is null, which Classify answers with the fallback.
  const Renderer* renderer = object.InParents<Renderer>();
  if (!renderer) renderer = object.InChildren<Renderer>();
  return renderer ? renderer->FirstMaterial().get() : nullptr;
}
}  // namespace

int EnemyFootsteps::TotalPlayed() { return crowd->played; }
int EnemyFootsteps::TotalThrottled() { return crowd->throttled; }
// Clears the counters alone; the throttle and the last clips carry on.
void EnemyFootsteps::ResetStats() { crowd->played = crowd->throttled = 0; }

int EnemyFootsteps::EnsureFor(Level& level) {
  // 0 can mean that the key is off, that the settings are missing or that nobody was left to
  // equip.
  if (!FeatureKeys::IsOn(LevelFeatureKeys::EnemyFootstepSe, &level)) return 0;
  const auto settings = Assets::Load<EnemyFootstepSettings>(SettingsResourcePath);
  if (!settings) {
    Log::Warning("[EnemyFootsteps] assets/EnemyFootstepSettings.json が無い。足音は鳴らない", &level);
    return 0;
  }
  int added = 0;
  // Inactive people are included, so that those who are switched on later have steps too.
  for (RagdollWalker* walker : level.Owner().AllInChildren<RagdollWalker>(Search::IncludeInactive)) {
    // Keeps a second call from adding the component twice.
    if (walker->Owner().Get<EnemyFootsteps>()) continue;
    walker->Owner().Add<EnemyFootsteps>().settings_ = settings;
    ++added;
  }
  return added;
}

EnemyFootsteps::EnemyFootsteps() = default;
EnemyFootsteps::~EnemyFootsteps() = default;

void EnemyFootsteps::OnCreate() {
  walker_ = Owner().Get<RagdollWalker>();
  controller_ = Owner().Get<ActiveRagdollController>();
  bindable_ = Owner().Get<Bola::RagdollBindable>();
}

// ---- Feet --------------------------------------------------------------------------------------

void EnemyFootsteps::OnLateFrame() {
  // Until EnsureFor has set settings_, right after adding the component, nothing happens here.
  if (!settings_ || !walker_ || !controller_ || controller_->Parts().empty()) return;
  const SceneObject* root = controller_->TargetRoot();
  if (!root) return;
  const float scale = ActiveRagdoll::RagdollScaleLaw::FromTransform(root).s;
  if (!IsWalking(scale)) {
    left_.Disarm();
    right_.Disarm();
    return;
  }
  // Heights count from the root, so walking on a raised floor looks the same as on the ground.
  const float base = root->Position().y;
  // The bones are those of the animation, not the physical bodies of the feet.
  Tread(left_, controller_->Part(RagdollPartId::LeftFoot)->animBone.get(), base, scale);
  Tread(right_, controller_->Part(RagdollPartId::RightFoot)->animBone.get(), base, scale);
}

bool EnemyFootsteps::IsWalking(float scale) const {
  const auto& hips = *controller_->Part(RagdollPartId::Hips);
  // Compares the physical hips with the animated ones. At scale 2 the default drop of 0.35 m
  // becomes 0.7 m, and only hips lower than that count as fallen. Without a body or a bone nobody
  // has fallen.
  const bool hasFallen =
      hips.body && hips.animBone &&
      hips.body->Owner().Position().y < hips.animBone->Position().y - settings_->fallenHipsDrop * scale;
  return ShouldStep(walker_->LocomotionSpeed(), settings_->minLocomotionSpeed, bindable_ && bindable_->IsBound(),
                    hasFallen);
}

bool EnemyFootsteps::ShouldStep(float locomotionSpeed, float minSpeed, bool isBound, bool hasFallen) {
  return locomotionSpeed > minSpeed && !isBound && !hasFallen;
}

void EnemyFootsteps::Tread(FootContact& foot, const SceneObject* bone, float base, float scale) {
  if (!bone || !foot.Step(bone->Position().y - base, Time::Delta(), Time::Now(), *settings_, scale)) return;
  // Counted before playing, so steps that the throttle silences are included.
  ++stepCount_;
  lastSurface_ = SurfaceBelow(bone->Position());
  Play(lastSurface_);
}

FootSurface EnemyFootsteps::SurfaceBelow(Vec3 foot) {
  constexpr float above = 0.3f, reach = 1.5f;  // m
  // Starting 0.3 m above the foot lets the probe find a floor into which the foot has sunk a
  // little.
  const auto floor = FloorProbe::TryMeasureFloor(foot + Up * above, reach);
  if (!floor || !floor->collider) return settings_->fallback;
  // Each collider is classified once per person, so a later change of its material goes unnoticed.
  // The fallback for a missing floor is not stored.
  const auto known = surfaces_.find(floor->collider);
  if (known != surfaces_.end()) return known->second;
  return surfaces_[floor->collider] = settings_->Classify(MaterialOf(*floor->collider));
}

// ---- Sounds ------------------------------------------------------------------------------------

int EnemyFootsteps::PickClipIndex(int count, int last, float random01) {
  // No clips give −1, a single one gives 0 even if it was the last.
  if (count < 2) return count - 1;
  const bool isRepeat = last >= 0 && last < count;
  // The last clip is left out of the draw and skipped afterwards. With 4 clips, last 1 and a
  // random value of 0.5, there are 3 choices and index 1, which moves up to 2.
  const int choices = isRepeat ? count - 1 : count;
  // The minimum is for a random value of exactly 1, which would otherwise land one past the end.
  const int index = std::min(static_cast<int>(Clamp01(random01) * static_cast<float>(choices)), choices - 1);
  return isRepeat && index >= last ? index + 1 : index;
}

void EnemyFootsteps::Play(FootSurface surface) const {
  const auto& clips = settings_->ClipsFor(surface);
  // A reference into the shared state: one person's step also keeps the next person from repeating
  // that clip.
  int& last = crowd->lastClip[static_cast<std::size_t>(surface)];
  const int index = PickClipIndex(static_cast<int>(clips.size()), last, Random::Value());
  if (index < 0 || !clips[static_cast<std::size_t>(index)]) return;
  const auto& clip = clips[static_cast<std::size_t>(index)];
  const float pitch = Random::Jittered(1, settings_->pitchJitter);
  // A higher pitch plays faster: 1.1 s at pitch 1.1 last 1 s. The lower bound keeps the division
  // from a pitch of 0 or less.
  const float seconds = clip->Length() / std::max(pitch, 0.01f);
  // Claimed only after the clip is known to exist, so a missing one takes no slot from others. A
  // refused step leaves last as it was, since nobody heard that clip.
  if (!crowd->throttle.TryClaim(Time::RealNow(), seconds, settings_->minGlobalInterval, settings_->maxConcurrent)) {
    ++crowd->throttled;
    return;
  }
  last = index;
  ++crowd->played;
  SeManager::Instance().Play(clip, settings_->VolumeFor(surface), pitch);
}

}  // namespace Doduva
