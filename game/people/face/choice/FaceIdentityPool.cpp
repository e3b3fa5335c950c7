/*
 * Deals an identity from a seed and checks the pool's data. Resolve makes its own random for each
 * call and keeps nothing, so the result depends only on the seed, the fallback and the pool's
 * contents; reordering or resizing the list can change who gets what.
 */
#include "game/people/face/choice/FaceIdentityPool.h"

#include "game/people/face/choice/FaceIdentityProfile.h"
#include "game/people/face/choice/FaceSelectionRandom.h"
#include "game/people/face/choice/FaceTagRule.h"

namespace Doduva {

ASSET(FaceIdentityPool);

FaceIdentityPool::Identity FaceIdentityPool::Resolve(std::uint32_t seed, const Identity& fallback) const {
  if (identities.empty()) return fallback;
  // The second constant is the one that Mix applies with XOR, so the two cancel out and mixing
  // starts from seed ^ 0xD8763AFC.
  constexpr std::uint32_t otherDice = 0xD8763AFC ^ 0x9E3779B9;  // than those that then choose its expressions
  FaceSelectionRandom random(seed ^ otherDice);
  // Next01 stays below 1, so a probability of 1 always gives the fallback and 0 never does.
  // Without a fallback no number is used up here.
  if (fallback && random.Next01() < fallbackProbability) return fallback;
  // A draw of 0.6 among 4 identities gives 2.4, hence index 2; the min below holds the index
  // within the list.
  const auto drawn = static_cast<std::size_t>(random.Next01() * static_cast<float>(identities.size()));
  const Identity& identity = identities[std::min(drawn, identities.size() - 1)];
  return identity ? identity : fallback;
}

std::string FaceIdentityPool::Validate() const {
  if (!(fallbackProbability >= 0 && fallbackProbability <= 1))
    return fmt::format("既定顔の確率が0〜1の範囲外です: {}", fallbackProbability);
  for (std::size_t i = 0; i < identities.size(); ++i) {
    if (!identities[i]) return fmt::format("顔系統プール[{}]がnullです", i);
    const std::string& id = identities[i]->id;
    // May dereference other, because earlier rounds have returned on any null before this slot.
    const auto isSame = [&](const Identity& other) { return other->id == id; };
    if (FaceTagRule::IsBlank(id) ||
        std::any_of(identities.begin(), identities.begin() + static_cast<std::ptrdiff_t>(i), isSame))
      return fmt::format("顔系統プールのIDが空または重複しています: {}", id);
  }
  return {};
}

}  // namespace Doduva
