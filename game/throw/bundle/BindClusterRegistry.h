// Which targets a forming bundle has taken, and in which bundle each bound one is. Gimmicks ask it, so that they move a
// bundle whole.
#pragma once

#include "game/Names.h"

namespace Doduva::Bola {

class BindCluster;
class IBindable;

class BindClusterRegistry {
 public:
  static void Claim(IBindable* target);  // all of these ignore null
  static bool IsClaimed(const IBindable* target);
  static void Release(IBindable* target);

  static void RegisterBoundMember(IBindable* target, BindCluster* cluster);  // in place of an earlier one
  static void UnregisterBoundMember(IBindable* target);
  static BindCluster* TryGetBoundCluster(const IBindable* target);  // null when it is in none, or that one is gone

  static void ResetAll();  // every run begins so
};

}  // namespace Doduva::Bola
