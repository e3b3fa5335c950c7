// One picture of the scene, from the shadows to the screen.
#pragma once

#include <memory>

#include "engine/picture/DrawList.h"
#include "engine/picture/Graphics.h"
#include "engine/picture/Targets.h"

namespace Engine {

class Frame {
 public:
  // Paints the scene into a framebuffer of that size; passes are drawn between the scene and the final picture.
  void Paint(GLuint into, int width, int height, const std::function<void(const Camera&)>& passes);
  DrawList& List() { return list_; }

 private:
  struct Values;  // what the shaders know of the frame
  void Gather(const Camera& camera);
  void FitShadows(const Camera& camera, Values& values);
  void TellShaders(const Camera& camera, Values& values);
  void PaintShadows(Values values);
  void PaintScene(const Camera& camera, const std::function<void(const Camera&)>& passes);
  void CopyScene();
  void PaintSky();
  void PaintOcclusion();
  void PaintBloom();
  void Finish(GLuint into, int width, int height, const Camera* camera);
  void Fill(const Gl::Filter& filter);

  static constexpr int BloomLevels = 4;
  DrawList list_;
  SampledTarget scene_;
  Target picture_, copy_, shadows_, occlusion_, bloom_[BloomLevels];
  Gl::Buffer values_, shadowValues_;
  Gl::VertexArray nothing_;  // for triangles that need no vertices
  std::vector<class Renderer*> renderers_;
  Bounds casters_;
  bool hasShadows_ = false;
};

}  // namespace Engine
