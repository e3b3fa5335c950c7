// The engine's own: copies of scene trees.
#pragma once

#include "engine/core/SceneObject.h"

namespace Engine {

class Copier {
 public:
  // With every reference inside the original pointing into the copy. No callback has run: the caller places it.
  static SceneObject& Copy(const SceneObject& original);
  static void Place(SceneObject& copy, SceneObject* parent);  // under a parent or at the scene's top; now callbacks run

  // How many refer to a tree or a part of it, fields within the tree left out.
  static int OuterReferences(const SceneObject& top);

 private:
  struct Work;
  static SceneObject& CopyObject(const SceneObject& original, SceneObject* parent, Work& work);
};

}  // namespace Engine
