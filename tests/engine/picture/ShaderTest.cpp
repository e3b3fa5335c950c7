// Every packaged shader compiles in each of its uses, and declares what materials may set.
#include <filesystem>

#include "engine/core/Log.h"
#include "engine/picture/Gl.h"
#include "tests/engine/picture/PictureScene.h"

using namespace Engine;

namespace {

TEST_F(PictureTest, EveryPackagedShaderCompiles) {
  std::string problems;
  // Gathers warnings and errors from everything below, so a shader that yields a program but
  // complains still fails at the end.
  const int listener = Log::Listen([&](const Log::Line& line) {
    if (line.level != Log::Level::Info) problems += line.text + "\n";
  });
  const std::filesystem::path root = Assets::Root() + "/Shaders";
  for (const auto& entry : std::filesystem::recursive_directory_iterator(root)) {
    const std::string name = std::filesystem::relative(entry.path(), root).replace_extension().string();
    // What lies under Engine/ isn't asked for as a shader of its own.
    if (entry.path().extension() != ".glsl" || name.starts_with("Engine/")) continue;
    // The variant is a set of bits; 1 and 2 aren't combined here, so 3 and 7 are left out.
    for (const unsigned variant : {0u, 1u, 2u, 4u, 5u, 6u, 8u})
      EXPECT_NE(Gl::ProgramFor(Shader::Named(name), variant).name, 0u) << name << ", variant " << variant;
  }
  for (const char* filter : {"Bright", "Blur", "Final", "Occlusion"})
    EXPECT_NE(Gl::FilterNamed(filter).name, 0u) << filter;
  // A whole frame runs while the listener is still there, so its complaints count too. The
  // listener holds a reference to problems and has to be gone before that string is.
  World::Frame(0);
  Log::StopListening(listener);
  EXPECT_EQ(problems, "");
}

TEST(ShaderText, DeclaresPropertiesWithTheirDefaults) {
  const Shader shader = Shader::Parse("Test", R"(// What it is.
#blend Additive
#property color _Tint #ff0000   // red
#property vector _Way 1 2 3 4
#property float _Depth 0.5
#property texture _BaseMap dot
#keyword _WET
#vertex
void Bend(inout Vertex v) {}
#pixel
vec4 Paint(Pixel p) { return vec4(ScenePicture(p.screen), 1.0); }
)");
  EXPECT_EQ(shader.blend, Blend::Additive);
  // Neither is declared: bends follows from the Bend function, readsScene from the call of
  // ScenePicture.
  EXPECT_TRUE(shader.bends && shader.readsScene);
  EXPECT_EQ(std::get<Color>(shader.Find("_Tint")->value), Color(1, 0, 0));
  EXPECT_EQ(std::get<Vec4>(shader.Find("_Way")->value), Vec4(1, 2, 3, 4));
  EXPECT_EQ(std::get<float>(shader.Find("_Depth")->value), 0.5f);
  // The texture was declared as _BaseMap, so _MainTex has to lead to the same property.
  EXPECT_EQ(shader.Find("_MainTex")->builtTexture, "dot");
  EXPECT_EQ(shader.keywords, std::vector<std::string>{"_WET"});
  EXPECT_THROW(Shader::Parse("Test", "#property number _Depth 1"), std::runtime_error);
}

}  // namespace
