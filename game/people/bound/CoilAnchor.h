// What a bound rope hangs on: an object below the part that carries it, of scale 1 in the world whatever the part's is,
// so that the rope keeps its thickness.
#pragma once

namespace Engine {
class SceneObject;
}

namespace Doduva::Bola {

class CoilAnchor {
 public:
  static Engine::SceneObject& Make(Engine::SceneObject& parent);
};

}  // namespace Doduva::Bola
