// Fills the places of a level with people from a pool, such that nobody comes again before all have been: anglers along
// a shore, enemies in a row.
#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/Names.h"

namespace Doduva {

class BodyTypeSpawner : public Component {
 public:
  static constexpr int Order = -200;  // whatever waits for these people is created later

  std::vector<Ref<SceneObject>> bodyPrefabs;  // the pool
  FIELDS(bodyPrefabs)

  void Spawn(const std::vector<int>& bodyPicks);                         // one for each place; by itself at creation
  const std::string& LastAssignment() const { return lastAssignment_; }  // who stands where, as logged

  void OnCreate() override;

 protected:
  struct Wording {
    std::string prefix;  // of the pool's names, before the type
    std::string nobody;  // what becomes of a level without them
  };
  virtual Wording Words() const = 0;
  virtual std::vector<SceneObject*> Anchors() const = 0;  // of all places; null: none there
  virtual std::string NameOf(std::size_t place, const std::string& type) const = 0;
  virtual void Arrived(std::size_t place, SceneObject& person, const SceneObject& prefab) = 0;

  void Complain(const std::string& text) const;

 private:
  std::string lastAssignment_;
};

}  // namespace Doduva
