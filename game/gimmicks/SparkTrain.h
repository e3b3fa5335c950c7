// Sparks that run along something: each leaps when its turn comes.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Maths.h"
#include "game/Names.h"

namespace Engine {
class SceneObject;
}
namespace Doduva::Bola {
class BolaElementDefinition;
}

namespace Doduva {

class Polyline;

class SparkTrain {
 public:
  struct Spark {
    Vec3 at{};
    float time = 0;  // s of game time
    std::shared_ptr<Bola::BolaElementDefinition> element;
    bool lit = true;
  };
  struct Look {
    const SceneObject* effect;
    float scale, lifetime;     // s
    bool facesCamera = false;  // else it lies on the ground
  };

  void Add(Spark spark) { waiting_.push_back(std::move(spark)); }
  // Along a cable from now on, one every so many metres and one at its end; each fourth shines. Gives the seconds until
  // they are there.
  float Send(const Polyline& way, float spacing, float speed,
             const std::shared_ptr<Bola::BolaElementDefinition>& element);
  void Leap(const Look& look);  // every frame: those whose time has come
  void Clear() { waiting_.clear(); }
  const std::vector<Spark>& Waiting() const { return waiting_; }

 private:
  std::vector<Spark> waiting_;
};

}  // namespace Doduva
