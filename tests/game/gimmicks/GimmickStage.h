// A level with people in it, and special bolas that strike it wherever a test likes.
#pragma once

#include "engine/picture/Renderer.h"
#include "game/elements/BolaElementDefinition.h"
#include "game/elements/ElementFieldHub.h"
#include "game/elements/ElementReactionApplier.h"
#include "game/elements/electric/RagdollZapCollapse.h"
#include "game/elements/electric/ZapTuning.h"
#include "game/elements/ice/IceTuning.h"
#include "game/elements/ice/RagdollIceFreezeReaction.h"
#include "game/levels/Level.h"
#include "game/people/moves/RagdollWalker.h"
#include "game/throw/bola/BolaView.h"
#include "tests/game/people/bound/BindStage.h"

namespace Doduva {

// Gives a test one level object under which bystanders and scenery hang, on top of the binding
// helpers of the stage it extends. Bolas and crystals are made outside the level, so they aren't
// among its children.
struct GimmickStage : Bola::BindStage {
  using Element = std::shared_ptr<Bola::BolaElementDefinition>;
  using Kind = Bola::BolaElementKind;

  // Must stay above level, whose initialiser calls rules.Owner(); members are initialised in the
  // order they are declared.
  Level& rules = (new SceneObject("Level"))->Add<Level>();
  SceneObject& level = rules.Owner();

  SceneObject& AddObject(const char* name, Vec3 at = {}) {
    auto& object = *new SceneObject(name, &level);
    object.SetPosition(at);
    return object;
  }
  Bola::RagdollBindable& AddBystander(Vec3 at) {
    auto& person = AddTarget(at);
    person.Owner().SetParent(&level);
    person.Owner().Add<ActiveRagdoll::RagdollWalker>().gait = ActiveRagdoll::Gait::Idle;
    return person;
  }
  // Makes a fresh definition at each call, so Freeze can change its ice fields without touching an
  // element some other bola holds.
  static Element ElementOf(Kind kind = Kind::Electric) {
    auto element = std::make_shared<Bola::BolaElementDefinition>();
    element->kind = kind;
    element->zap.convulsionEnabled = true;
    return element;
  }
  static Bola::BolaView& NewBola() { return (new SceneObject("Bola"))->Add<Bola::BolaView>(); }
  static void Land(Vec3 at, Kind kind = Kind::Electric) {  // a throw of its own
    Bola::ElementFieldHub::NotifyLanded(NewBola(), at, ElementOf(kind));
  }
  // Someone already bound keeps that binding; a free person is marked bound first, so that the ice
  // reaction meets them in that state.
  static void Freeze(Bola::RagdollBindable& person) {  // his crystal has no time to grow
    if (!person.IsBound()) person.MarkBoundExternally();
    const Element ice = ElementOf(Kind::Ice);
    ice->ice.iceFreezeEnabled = ice->ice.iceKnockbackEnabled = true;
    ice->ice.iceGrowSeconds = 0;
    ice->ice.iceCrystalPrefab = new SceneObject("Crystal");
    ice->ice.iceCrystalPrefab->Add<MeshRenderer>();
    Bola::ElementReactionApplier::AttachIce(&person, true, 1)->OnElementBindReaction(ice, Zero);
  }
  // Someone without a collapse component counts as not shocked, so this can be asked before any
  // zap has landed.
  static bool IsShocked(const Bola::RagdollBindable& person) {
    const auto* collapse = person.Owner().Get<Bola::RagdollZapCollapse>();
    return collapse && collapse->IsStunned();
  }
};

}  // namespace Doduva
