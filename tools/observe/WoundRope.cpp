/*
 * Collects the ropes of bolas that are bound right now, with their drawn points in the world and
 * the people they hold, and measures how they lie to people and floor. Nothing updates these
 * copies later, so a new look needs a new call of All.
 */
#include "tools/observe/WoundRope.h"

#include "engine/core/SceneObject.h"
#include "engine/picture/Renderer.h"
#include "game/levels/floor/FloorProbe.h"
#include "game/people/bound/RagdollBindable.h"
#include "game/people/shape/PersonShape.h"
#include "game/rope/BolaSimulation.h"
#include "game/throw/bola/BolaView.h"
#include "game/throw/bundle/IStaticBindAnchor.h"

using namespace Engine;
using namespace Doduva::Bola;

std::vector<WoundRope> WoundRope::All() {
  std::vector<WoundRope> ropes;
  std::vector<BolaView*> bolas;
  FindAll(bolas);
  for (BolaView* bola : bolas) {
    const LineRenderer* line = bola->Rope();
    // A rope without points is left out here, since LiesOnFloor reads the highest point and the
    // observer the middle one without asking whether there is any.
    if (!bola->Sim() || bola->Sim()->State() != Sim::BolaState::Bound || !line || !line->IsActiveAndEnabled() ||
        line->points.empty())
      continue;
    WoundRope& rope = ropes.emplace_back();
    rope.bola = bola;
    for (int i = 0; i < static_cast<int>(line->points.size()); ++i) rope.points.push_back(bola->RopePointWorld(i));
    for (const auto& member : bola->BoundMembers())
      if (auto* person = dynamic_cast<Person*>(member.get()))
        rope.people.push_back(person);
      else if (!dynamic_cast<IStaticBindAnchor*>(member.get()))
        rope.bindsThings = true;
  }
  return ropes;
}

bool WoundRope::Binds(const Person& person) const {
  return std::find(people.begin(), people.end(), &person) != people.end();
}

float WoundRope::DistanceTo(const Person& person) const {
  float nearest = Infinity;
  for (int part = 0; part < Doduva::ActiveRagdoll::RagdollPartCount; ++part) {
    const Vec3 joint = person.shape.PartPosition(static_cast<RagdollBindable::PartId>(part));
    for (const Vec3 point : points) nearest = std::min(nearest, Distance(point, joint));
  }
  return nearest;
}

bool WoundRope::LiesOnFloor() const {
  constexpr float high = 0.35f;  // m
  // The highest point decides, so a rope with one end up on something doesn't count as lying on
  // the floor.
  const Vec3 top = *std::max_element(points.begin(), points.end(), [](Vec3 a, Vec3 b) { return a.y < b.y; });
  return top.y - Doduva::FloorProbe::Below(top).y < high;
}
