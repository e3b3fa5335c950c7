/*
 * Gathers what a jet may act on into lists that the caller keeps until its next look. People and
 * loose bodies are taken by distance from the mouth, while fires, grass, tinder and plants are
 * taken wherever they are, so the caller must still test each against the jet. The lists hold
 * Refs, which can go null between two looks.
 */
#include "game/elements/water/jet/JetTargets.h"

#include <algorithm>
#include <array>

#include "engine/physics/Physics.h"
#include "game/elements/fire/ground/GrassBurnable.h"
#include "game/elements/fire/ignition/IgniteOnElement.h"
#include "game/elements/ground/FireGroundField.h"
#include "game/levels/InLevel.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/things/ThirstyPlant.h"
#include "game/throw/bundle/BindCluster.h"
#include "game/throw/bundle/BindClusterRegistry.h"

namespace Doduva::Bola {

namespace {

// Added to the range in both distance searches, so that something just outside is already listed
// when it comes within reach.
constexpr float margin = 0.5f;  // m that they and the jet may move until the next look

template <class T>
void FindEverywhere(std::vector<Ref<T>>& things) {
  std::vector<T*> found;
  FindAll(found);
  things.assign(found.begin(), found.end());
}

}  // namespace

void JetTargets::Find(const Component& spouter, const BindCluster* ownBundle, Vec3 origin, float range) {
  // The searches below append, so without this the results of the last look would stay and double.
  Clear();
  FindPeople(spouter, ownBundle, origin, range);
  FindThings(ownBundle, origin, range);
  FindEverywhere(pools);
  FindEverywhere(grass);
  FindEverywhere(tinder);
  FindEverywhere(plants);
}

void JetTargets::FindPeople(const Component& spouter, const BindCluster* ownBundle, Vec3 origin, float range) {
  for (const Ref<RagdollBindable>& person : InLevel::People(spouter, Search::Active)) {
    if (&person->Owner() == &spouter.Owner() || person->IsBeingWound() || person->IsWrapHidden() ||
        (ownBundle && ownBundle->Has(person.get())))
      continue;
    if (Distance(person->ClusterCenterOfMass(), origin) > range + margin) continue;
    // Listed before the drift test: somebody who can't be moved can still be doused or lit.
    everybody.push_back(person);
    if (!person->MayDrift()) continue;
    BindCluster* bundle = BindClusterRegistry::TryGetBoundCluster(person.get());
    if (!bundle)
      people.push_back(person);
    else if (!bundle->HasPillar() && std::ranges::find(bundles, bundle) == bundles.end())
      bundles.emplace_back(bundle);
  }
}

void JetTargets::FindThings(const BindCluster* ownBundle, Vec3 origin, float range) {
  // Room for 78 whole people at 13 each, less whatever else is in reach, as all layers are
  // searched.
  std::array<Collider*, 1024> buffer;  // a person has 13
  for (const Collider* collider : Physics::OverlapSphere(buffer, origin, range + margin, Layers::All)) {
    Rigidbody* body = collider->Body();
    // A body with several colliders turns up once for each, but is kept once.
    if (!body || body->IsKinematic() || std::ranges::find(things, body) != things.end()) continue;
    if (collider->Owner().InParents<RagdollBindable>()) continue;
    if (ownBundle && ownBundle->Has(collider->Owner().InParents<IClusterBindMember>())) continue;
    things.emplace_back(body);
  }
}

}  // namespace Doduva::Bola
