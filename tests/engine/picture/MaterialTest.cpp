// Materials, their overrides and pictures.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/picture/Png.h"
#include "engine/picture/Renderer.h"

using namespace Engine;

namespace {

TEST(MaterialTest, ReadsItsShadersPropertiesAndState) {
  Material material;
  // The blend is given here and the sides are left to the shader. The texture's scale is written
  // under one name and read under the other.
  material.Read(
      R"({ "name": "Pond", "shader": "Line", "blend": "Additive", "_BaseColor": "#ffffff", "_BaseMap_ST": [2, 3, 0, 0] })");
  EXPECT_EQ(material.name, "Pond");
  EXPECT_EQ(material.blend, Blend::Additive);
  EXPECT_TRUE(material.doubleSided);  // as its shader says
  EXPECT_EQ(material.GetVector("_MainTex_ST").y, 3);
  EXPECT_EQ(Material("Sprites/Default").blend, Blend::Transparent);
}

TEST(MaterialTest, WhatIsWrongInALevelIsToldWithItsPlaceAndTheRestStays) {
  World::Reset();
  std::vector<std::string> told;
  Log::SetQuiet(true);
  Log::Listen([&](const Log::Line& line) { told.push_back(line.text); });
  const SceneObject* wall = Assets::TemplateFromText(R"({ "name": "Wall", "MeshRenderer": { "materials": [
      { "_BaseMap": "Textures/None", "_Shine": 2, "_BaseColor": "#ff0000" } ] } })",
                                                     "Yard.json");
  World::Frame(0);
  // Each line gives the file, the object and the place in the list, counted from 0.
  EXPECT_EQ(told, (std::vector<std::string>{
                      "Yard.json: Wall, MeshRenderer.materials[0]: _BaseMap: there is no Texture Textures/None",
                      "Yard.json: Wall, MeshRenderer.materials[0]: _Shine: the shader Lit has no such property"}));
  // Neither the missing texture nor the unknown property stops the colour after them from being
  // read.
  EXPECT_EQ(wall->Get<MeshRenderer>()->materials.at(0)->GetColor("_BaseColor"), Color(1, 0, 0));
  Log::SetQuiet(false);
  World::Reset();
}

TEST(MaterialTest, WhatIsMadeOfItselfIsTold) {
  World::Reset();
  // The process id keeps test runs at the same time out of each other's folder.
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("doduva-circles-{}", ::getpid());
  std::filesystem::create_directories(folder);
  const auto write = [&](const char* file, const char* text) { std::ofstream(folder / file) << text; };
  write("Red.json", R"({ "base": "Dark" })");
  write("Dark.json", R"({ "base": "Red" })");
  // The first shape is sound, so the complaint must name the second.
  write("Heap.json", R"({ "shapes": [{ "sphere": 1 }, { "mesh": "Heap" }] })");
  Assets::SetRoot(folder.string());
  std::vector<std::string> told;
  Log::SetQuiet(true);
  Log::Listen([&](const Log::Line& line) { told.push_back(line.text); });
  EXPECT_FALSE(Assets::Load<Material>("Red"));
  EXPECT_FALSE(Assets::Load<Mesh>("Heap"));
  World::Frame(0);
  // Reading Red asks for Dark, which asks for Red while that is still being read. The inner file
  // is told first, then Red fails for want of its base. Shapes are counted from 1, unlike the
  // materials of a level.
  EXPECT_EQ(told, (std::vector<std::string>{"Dark.json: Red would contain itself", "Red.json: Dark can't be read",
                                            "Heap.json: shape 2: Heap would contain itself"}));
  Log::SetQuiet(false);
  // The root goes back before the folder is deleted, so later loads don't look in a place that is
  // gone.
  Assets::SetRoot(Assets::ShippedRoot());
  std::filesystem::remove_all(folder);
  World::Reset();
}

TEST(MaterialTest, KnowsWhatItsShaderHas) {
  const Material material("Lit");
  EXPECT_TRUE(material.Has("_BaseColor"));
  // Both names of the base colour count as present, though they stand for one value.
  EXPECT_TRUE(material.Has("_Color"));
  EXPECT_FALSE(material.Has("_RevealRadius"));
  EXPECT_EQ(material.GetColor("_Color"), Color::White);
  EXPECT_GT(material.GetFloat("_Smoothness"), 0);
}

TEST(MaterialTest, OneColourHasTwoNames) {
  Material material("Lit");
  material.SetColor("_Color", {0.2f, 0.3f, 0.4f});
  EXPECT_EQ(material.GetColor("_BaseColor"), Color(0.2f, 0.3f, 0.4f));
  PropertyBlock block;
  // A block knows no shader and so no defaults: what wasn't set reads as Clear, where a Lit
  // material gives white. It has to match the two names by itself.
  EXPECT_EQ(block.GetColor("_BaseColor"), Color::Clear);
  block.SetColor("_BaseColor", {3, 2, 1});
  EXPECT_EQ(block.GetColor("_Color"), Color(3, 2, 1));
}

TEST(MaterialTest, CopiesAreTheirOwn) {
  auto material = std::make_shared<Material>("Lit");
  material->name = "Wood";
  material->SetKeyword("_EMISSION", true);
  const auto copy = material->Copy();
  EXPECT_EQ(copy->name, "Wood (Instance)");
  // Changes colour and keyword on the copy, then looks at the source: neither may be shared
  // between the two.
  copy->SetColor("_BaseColor", Color::Black);
  copy->SetKeyword("_EMISSION", false);
  EXPECT_EQ(material->GetColor("_BaseColor"), Color::White);
  EXPECT_TRUE(material->HasKeyword("_EMISSION"));
}

TEST(TextureTest, IsWrittenAndReadFromTheBottomUp) {
  Texture texture(2, 2);
  // Values outside 0 to 1 are cut, so 1.2 is stored as 255 and -1 as 0 instead of wrapping around.
  texture.Set(0, 0, {0.5f, 1.2f, -1, 1});  // 127.5 goes to the even side
  EXPECT_EQ(std::vector(texture.pixels.begin(), texture.pixels.begin() + 4),
            (std::vector<std::uint8_t>{128, 255, 0, 255}));
  const std::string file = testing::TempDir() + "TextureTest.png";
  // Two rows of two pixels, four bytes each, the upper row first. The last pixel has colour under
  // an alpha of 0, which must survive.
  const std::uint8_t rows[] = {1, 2, 3, 255, 4, 5, 6, 255, 7, 8, 9, 128, 10, 11, 12, 0};
  ASSERT_TRUE(WritePng(file, 2, 2, rows));
  std::ifstream stream(file, std::ios::binary);
  std::stringstream bytes;
  bytes << stream.rdbuf();
  std::filesystem::remove(file);
  texture.Read(bytes.str());
  // The texture begins with the bottom row, so the rows trade places while the pixels within each
  // keep their order.
  EXPECT_EQ(texture.pixels, (std::vector<std::uint8_t>{7, 8, 9, 128, 10, 11, 12, 0, 1, 2, 3, 255, 4, 5, 6, 255}));
  // Bytes that are no picture end in an exception, so a caller that wants to go on has to catch
  // it.
  EXPECT_THROW(texture.Read("no picture"), std::runtime_error);
}

}  // namespace
