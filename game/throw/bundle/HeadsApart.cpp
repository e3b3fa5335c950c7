/*
 * Leans the necks of bundled people apart until their heads no longer overlap. Each late frame
 * takes in new members, drops those another bundle has taken, rebuilds every head from its bones
 * and its present lean, lets Part push the heads, and hands the resulting lean back to the suits.
 * The lean itself lives in the suits, not here, so each frame goes on from the last, and a later
 * bundle can do the same.
 */
#include "game/throw/bundle/HeadsApart.h"

#include "engine/core/Time.h"
#include "engine/picture/Renderer.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/face/RagdollFaceExpression.h"
#include "game/people/figure/SuitVisualRetarget.h"
#include "game/throw/bundle/BindCluster.h"

namespace Doduva::Bola {

COMPONENT(HeadsApart);

using ActiveRagdoll::SuitVisualRetarget;

namespace {
constexpr float MostDegrees = 40, Held = 0.05f;  // a head that the rope holds more firmly stays where it is
constexpr float Back = 2, Speed = 2.5f;          // 1/s, m/s
constexpr float Touching = 0.94f;                // of their sizes: cheek to cheek
constexpr float MeasureEvery = 0.3f;             // s; hats and wigs fly off
constexpr Bounds Skull{{-0.165f, 0, 0}, {0.165f, 0.17f, 0.17f}};  // m; of its bone −x is the crown, y the face
constexpr float WidestHat = 0.24f;                                // m from the middle; brims may touch others

// Treats the head as an ellipsoid: this is how far it extends from its middle along a unit
// direction.
float Reach(const HeadsApart::Head& head, Vec3 direction) {
  return Length(head.halfSize * (Inverse(head.rotation) * direction));
}

// Faces stay in sight: heads nod less than they lean aside or back.
void Push(HeadsApart::Head& head, Vec3 way) {
  constexpr float Nod = 0.3f;
  const Vec3 face = head.rotation * Up;
  // Only the part of the push toward the face is cut, to 30 percent; sideways and backward pushes
  // pass whole.
  head.middle += way - face * (std::max(Dot(way, face), 0.0f) * (1 - Nod));
}

void KeepOnNeck(HeadsApart::Head& head) {
  const Vec3 upright = head.upright - head.neck;
  // A push changes only the direction: the distance from the neck is restored and the lean
  // limited. With a limit of 0 the head returns to upright.
  head.middle = head.neck + RotateTowards(DirectionOr(upright, Up), DirectionOr(head.middle - head.neck, Up),
                                          head.mostDegrees * DegToRad, 0) *
                                Length(upright);
}
}  // namespace

void HeadsApart::Part(std::vector<Head>& heads, float seconds) {
  constexpr int Rounds = 4;
  // Without a push the lean fades, by about a thirtieth of the way per frame at 60 fps.
  for (Head& head : heads) head.middle = Lerp(head.middle, head.upright, Back * seconds);
  // Parting one pair can press a head into a third, so all pairs are gone through several times.
  for (int round = 0; round < Rounds; ++round) {
    for (std::size_t one = 0; one < heads.size(); ++one)
      for (std::size_t other = 0; other < one; ++other) {
        Head &a = heads[one], &b = heads[other];
        const float free = a.mostDegrees + b.mostDegrees;
        const Vec3 between = a.middle - b.middle, apart = DirectionOr(between, Right);
        const float inside = (Reach(a, apart) + Reach(b, apart)) * Touching - Length(between);
        if (inside <= 0 || free <= 0) continue;
        // The pair shares this step, hence the 2. At 60 fps it is at most 2.5 / 60 / 4 * 2 = 0.021
        // m, so two equally free heads move 0.01 m each per round; beside a held head, the free
        // one takes it all.
        const Vec3 way = apart * std::min(inside, Speed * seconds / Rounds * 2);
        Push(a, way * (a.mostDegrees / free));
        Push(b, way * (-b.mostDegrees / free));
      }
    for (Head& head : heads) KeepOnNeck(head);
  }
}

void HeadsApart::OnLateFrame() {
  const auto* bundle = Owner().Get<BindCluster>();
  if (!bundle) return;
  for (RagdollBindable* person : bundle->People()) Join(*person);
  std::erase_if(people_, [this](const Leaning& one) { return IsTakenOver(one); });

  std::vector<Head> heads;
  // Skipped people leave gaps, so positions in heads don't match people_. The pointers hold only
  // while people_ isn't changed.
  std::vector<const Leaning*> whose;
  for (Leaning& one : people_) {
    if (!one.person || !one.neck || !one.head) continue;
    if (Time::Now() >= one.measuredAt + MeasureEvery) Measure(one);
    heads.push_back(HeadOf(one));
    whose.push_back(&one);
  }
  Part(heads, Time::Delta());
  for (std::size_t i = 0; i < heads.size(); ++i) Show(*whose[i], heads[i]);
}

HeadsApart::Head HeadsApart::HeadOf(const Leaning& one) {
  const SuitVisualRetarget* suit = one.suits.empty() ? nullptr : one.suits.front().get();
  const Quat lean = suit ? suit->NeckLean() : Quat();
  const Vec3 neck = one.neck->Position(), middle = one.head->PointToWorld(one.box.center);
  const bool isFree = suit && suit->IsActiveAndEnabled() && one.person->InCluster() &&
                      one.person->GetBindTargetLevel(RagdollBindable::PartId::Head) <= Held;
  return {.neck = neck,
          .upright = neck + Inverse(lean) * (middle - neck),
          .middle = middle,
          .halfSize = one.box.extents * one.head->Scale(),
          .rotation = one.head->Rotation(),
          .mostDegrees = isFree ? MostDegrees : 0};
}

void HeadsApart::Show(const Leaning& one, const Head& head) {
  const Quat lean = FromToRotation(head.upright - head.neck, head.middle - head.neck);
  SceneObject* neck = one.person->controller->Part(RagdollBindable::PartId::Head)->physBone->Parent();
  for (const auto& suit : one.suits)
    if (suit && suit->IsActiveAndEnabled()) {
      suit->LeanNeck(neck, lean);
      suit->Apply();
    }
}

void HeadsApart::OnDestroy() {
  for (const Leaning& one : people_)
    for (const auto& suit : one.suits)
      if (suit && !IsTakenOver(one)) suit->LeanNeck(nullptr, {});
}

bool HeadsApart::IsTakenOver(const Leaning& one) const {
  // Membership in its own bundle comes first, even if another one lists the person too.
  if (const auto* own = Owner().Get<BindCluster>(); own && own->Has(one.person.get())) return false;
  std::vector<BindCluster*> bundles;
  FindAll(bundles);
  return std::any_of(bundles.begin(), bundles.end(), [&](const BindCluster* bundle) {
    return &bundle->Owner() != &Owner() && bundle->Has(one.person.get());
  });
}

void HeadsApart::Join(RagdollBindable& person) {
  const auto isHe = [&](const Leaning& one) { return one.person.get() == &person; };
  // This runs for each member every frame, so those already listed are passed over. Someone
  // without parts or a head is tried again next frame.
  if (!person.HasParts() || std::any_of(people_.begin(), people_.end(), isHe)) return;
  const auto* face = person.Owner().InChildren<RagdollFaceExpression>();
  SceneObject* head = face ? face->HeadScaleTarget() : nullptr;
  if (!head || !head->Parent()) return;
  Leaning one{.person = &person, .neck = head->Parent(), .head = head};
  for (SuitVisualRetarget* suit : person.Owner().AllInChildren<SuitVisualRetarget>(Search::IncludeInactive))
    one.suits.emplace_back(suit);
  people_.push_back(std::move(one));
}

void HeadsApart::Measure(Leaning& one) {
  one.measuredAt = Time::Now();
  // Starting from the skull gives a head without visible meshes a size as well.
  one.box = Skull;
  const Mat4 toHead = one.head->WorldToLocal();
  for (const MeshRenderer* part : one.head->AllInChildren<MeshRenderer>())
    if (part->mesh && part->IsVisible())
      one.box.Include(part->mesh->bounds.Moved(toHead * part->Owner().LocalToWorld()));
  // Only the size is capped, at 0.24 m each way; the box keeps the middle that hair and hats gave
  // it.
  one.box.extents = glm::min(one.box.extents, Vec3(WidestHat));
}

}  // namespace Doduva::Bola
