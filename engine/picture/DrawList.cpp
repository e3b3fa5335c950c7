/*
 * Collects what renderers want drawn as items, which point at a range of indices and a pose, then
 * draws runs of items that look alike as instances. Clear comes first, then the Add methods, then
 * Send, which picks plainer meshes, sorts and fills the buffers; the drawing methods rely on its
 * order and come last. Three lists of item numbers run through the code: seen_ for the camera,
 * casting_ for shadows and whole_ for passes that bring their own material. UseMaterial sets the
 * program, the state and the values for a run.
 */
#include "engine/picture/DrawList.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <tuple>

#include "engine/picture/Gl.h"
#include "engine/picture/Globals.h"
#include "engine/picture/MeshThin.h"
#include "engine/picture/Renderer.h"

namespace Engine {

struct DrawList::Item {
  const Renderer* renderer = nullptr;
  const Material* material = nullptr;
  const Shader* shader = nullptr;
  const PropertyBlock* slotBlock = nullptr;
  const PropertyBlock* block = nullptr;
  const Mesh* mesh = nullptr;  // null: a free shape of this list
  int first = 0, count = 0;    // indices
  int part = 0;                // of the mesh; −1: all
  float mayBeOff = 0;          // m, as the mesh has them
  bool isCaster = false;
  float distance = 0;          // m from the viewer, along the view
  std::uint32_t instance = 0;  // before sorting, then after it
  Stage stage = Stage::Opaque;
  bool isSkinned = false, isMirrored = false, receivesShadows = true;
  bool casts = false, castsPlainly = false;  // a shadow; one that needs nothing of its material
  unsigned layers = 0;
  std::uint32_t look = 0;  // the first item that looks alike: all of them can be drawn in one go

  // What has to match for one instanced call. Pose and tint are missing because they differ by
  // instance. Materials and blocks compare by address, so two equal copies of a material still
  // cost two calls.
  auto Look() const {
    return std::tie(material, slotBlock, block, receivesShadows, isSkinned, isMirrored, mesh, first, count);
  }
};

// Casts the shadow of everything that is neither bent nor cut out.
static const Material& Plain() {
  static const Material plain("Unlit");
  return plain;
}

// The upper three rows of a pose, whose last row is 0 0 0 1, and a tint. This is the layout in the
// buffer too: DrawItems reads it as four attributes of four floats, so a new field needs a change
// there.
struct DrawList::Instance {
  Vec4 rows[3];
  Vec4 tint;
};

struct DrawList::Device {
  Gl::VertexArray array;
  Gl::Buffer vertices, indices, instances;
  Gl::TextureName bones;
  int boneRows = 0;
  std::vector<Gl::Vertex> shapeVertices;
  std::vector<std::uint32_t> shapeTriangles;
};

DrawList::DrawList() : device_(std::make_unique<Device>()) {}
// Stands here because the unique_ptr can destroy a Device only where that type is complete.
DrawList::~DrawList() = default;

void DrawList::Clear() {
  items_.clear();
  instances_.clear();
  seen_.clear();
  casting_.clear();
  whole_.clear();
  bones_.clear();
  device_->shapeVertices.clear();
  device_->shapeTriangles.clear();
  // The shape triangles are gone, so the next shape begins at index 0 again.
  shapeStart_ = 0;
  drawCalls = triangles = 0;
}

// ---- Gathering ---------------------------------------------------------------------------------

void DrawList::Add(const Renderer& renderer, Item item, int slot) {
  // Leaves a gap that AddWhole notices: fewer items than slots means that the mesh can't be drawn
  // in one go.
  if (item.count == 0) return;
  static const auto lit = std::make_shared<Material>("Lit"), line = std::make_shared<Material>("Line");
  const auto& materials = renderer.materials;
  // One bit for each slot: slot 2 is disguised when disguisedSlots contains 4.
  const bool isDisguised = renderer.disguise && (renderer.disguisedSlots >> slot & 1);
  const auto& material = isDisguised ? renderer.disguise
                         : materials.empty()
                             ? (item.mesh ? lit : line)
                             : materials[std::min(static_cast<std::size_t>(slot), materials.size() - 1)];
  // An empty entry among the materials hides its slot.
  if (!material) return;
  item.renderer = &renderer;
  item.material = material.get();
  item.shader = &Shader::Named(material->shader);
  // The blocks hold values meant for the material under the disguise, so they stay out with it.
  item.slotBlock = isDisguised ? nullptr : renderer.BlockOrNull(slot);
  item.block = isDisguised ? nullptr : renderer.BlockOrNull(-1);
  item.receivesShadows = renderer.receiveShadows;
  item.layers = renderer.renderLayers;
  const bool isSolid = material->blend == Blend::Opaque || material->blend == Blend::Cutout;
  item.stage = isSolid ? (item.shader->readsScene ? Stage::Refracting : Stage::Opaque)
                       : (material->queue < 0 ? Stage::EarlyTransparent : Stage::Transparent);
  // Cutouts cast too, but with their own material, since the shadow needs their holes.
  item.casts = toSun_ && isSolid && renderer.castShadows && item.shader->castsShadows;
  item.castsPlainly = item.casts && material->blend == Blend::Opaque && !item.shader->bends;
  // Taken before the push, so the size is the number that the item is about to get.
  if (toCamera_) seen_.push_back(static_cast<std::uint32_t>(items_.size()));
  items_.push_back(item);
}

// The columns hold the scaled axes, so their lengths are the scales: a pose scaled by 1, 3 and 2
// gives 3.
static float WidestScale(const Mat4& pose) {
  return std::max({Length(Vec3(pose[0])), Length(Vec3(pose[1])), Length(Vec3(pose[2]))});
}

// Passes that don't ask for materials draw all slots of a mesh, added as items since that one, in one go.
void DrawList::AddWhole(std::size_t firstItem, int slots, float scale) {
  const std::size_t end = items_.size();
  if (firstItem == end) return;
  const auto isPlain = [](const Item& item) { return item.castsPlainly; };
  // A hidden or empty slot must stay out of the picture, so one gap is enough to list the items
  // singly. Free shapes have no mesh and are listed singly too.
  const bool isWhole = static_cast<int>(end - firstItem) == slots && items_[firstItem].mesh;
  const bool castsWhole =
      isWhole && std::all_of(items_.begin() + static_cast<std::ptrdiff_t>(firstItem), items_.end(), isPlain);
  for (std::size_t i = firstItem; i < end; ++i) {
    if (toCamera_ && !isWhole) whole_.push_back(static_cast<std::uint32_t>(i));
    if (items_[i].casts && !castsWhole) casting_.push_back(static_cast<std::uint32_t>(i));
  }
  if (!isWhole) return;
  // Starts from the first slot's item to keep pose, distance and layers, then drops what belongs
  // to that slot alone.
  Item item = items_[firstItem];
  item.material = &Plain();
  item.shader = &Shader::Named(Plain().shader);
  item.slotBlock = item.block = nullptr;
  item.receivesShadows = true;
  item.part = -1;
  item.first = 0;
  item.count = static_cast<int>(item.mesh->triangles.size());
  if (toCamera_) whole_.push_back(static_cast<std::uint32_t>(end));
  items_.push_back(item);
  if (!castsWhole) return;
  // The shadow gets a second item, because ChoosePlainer may swap its mesh for a coarser one while
  // the item in whole_ must keep matching what is seen.
  casting_.push_back(static_cast<std::uint32_t>(items_.size()));
  item.isCaster = scale < 2;  // what is drawn much larger than its mesh would show how coarse its shadow is
  items_.push_back(item);
}

void DrawList::AddMesh(const Renderer& renderer, const Mesh& mesh, const Mat4& pose, Color tint) {
  Item item;
  // Depth along the view rather than the straight distance, taken at the middle of the mesh.
  item.distance = Dot(Vec3(pose * Vec4(mesh.bounds.center, 1.0f)) - eye, forward);
  // An odd number of mirrored axes turns the triangles' winding round: a scale of -1, 1, 1 has the
  // determinant -1.
  item.isMirrored = glm::determinant(glm::mat3(pose)) < 0.0f;
  // glm stores columns, so the columns of the transposed matrix are the rows of the pose.
  const Mat4 rows = glm::transpose(pose);
  AddMesh(renderer, mesh, item, {{rows[0], rows[1], rows[2]}, Vec4(tint)}, WidestScale(pose));
}

void DrawList::AddMesh(const Renderer& renderer, const Mesh& mesh, Item item, const Instance& instance, float scale) {
  const std::size_t firstItem = items_.size();
  item.mesh = &mesh;
  // All slots of the mesh share this one pose.
  item.instance = static_cast<std::uint32_t>(instances_.size());
  instances_.push_back(instance);
  // In pixels. Surfaces lie off by a quarter of that; skins are smooth and hide more.
  item.mayBeOff = nearest_ * pixel / scale * (mesh.boneWeights.empty() ? 1.0f : 2.0f);
  // Materials beyond the parts draw the last part once more: two parts and three materials draw
  // parts 0, 1 and 1.
  const int parts = mesh.PartCount(), slots = std::max(parts, static_cast<int>(renderer.materials.size()));
  for (int slot = 0; slot < slots; ++slot) {
    item.part = std::min(slot, parts - 1);
    item.first = mesh.parts.empty() ? 0 : mesh.parts[static_cast<std::size_t>(item.part)].first;
    item.count = mesh.parts.empty() ? static_cast<int>(mesh.triangles.size())
                                    : mesh.parts[static_cast<std::size_t>(item.part)].count;
    Add(renderer, item, slot);
  }
  AddWhole(firstItem, slots, scale);
}

void DrawList::AddSkinned(const Renderer& renderer, const Mesh& mesh, std::span<const Mat4> bones, Vec3 center) {
  Item item;
  item.isSkinned = true;
  item.isMirrored = !bones.empty() && glm::determinant(glm::mat3(bones[0])) < 0.0f;
  item.distance = Dot(center - eye, forward);
  Instance instance{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}, Vec4(1.0f)};
  // The bones carry the whole pose, so the instance's rows are free for telling where its bones
  // begin. Each bone takes three rows: after 120 of them the next mesh starts at bone 40.
  instance.rows[0].x = static_cast<float>(bones_.size() / 3);
  for (const Mat4& bone : bones) {
    const Mat4 rows = glm::transpose(bone);
    bones_.insert(bones_.end(), {rows[0], rows[1], rows[2]});
  }
  AddMesh(renderer, mesh, item, instance, bones.empty() ? 1 : WidestScale(bones[0]));
}

// The number counts through the shapes of the whole list, not from the start of the current one,
// and is what AddTriangle expects.
std::uint32_t DrawList::AddVertex(Vec3 position, Vec3 normal, Vec2 uv, Color color) {
  device_->shapeVertices.push_back(Gl::MakeVertex(position, normal, uv, color));
  return static_cast<std::uint32_t>(device_->shapeVertices.size()) - 1;
}

void DrawList::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
  device_->shapeTriangles.push_back(a);
  device_->shapeTriangles.push_back(b);
  device_->shapeTriangles.push_back(c);
}

// Closes a shape: it takes the triangles added since the last call, so the vertices and triangles
// have to come before it.
void DrawList::AddShape(const Renderer& renderer, Vec3 center) {
  Item item;
  item.first = static_cast<int>(shapeStart_);
  item.count = static_cast<int>(device_->shapeTriangles.size() - shapeStart_);
  item.distance = Dot(center - eye, forward);
  item.instance = static_cast<std::uint32_t>(instances_.size());
  instances_.push_back({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}, Vec4(1.0f)});
  const std::size_t firstItem = items_.size();
  Add(renderer, item, 0);
  AddWhole(firstItem, 1, 1);
  // Moves on even if Add refused the item, or the next shape would swallow these triangles.
  shapeStart_ = device_->shapeTriangles.size();
}

// ---- Sending -----------------------------------------------------------------------------------

// Each mesh gives way to the plainest one that nobody can tell from it. In a crowd nobody looks as closely.
void DrawList::ChoosePlainer() {
  constexpr float Many = 100'000, Most = 1.7f;  // triangles; times as far off as else
  int inFull = 0;
  for (const std::uint32_t index : seen_) inFull += items_[index].count / 3;
  // 150,000 triangles in view give 1.5, so a mesh that may be off by 0.01 m may then be off by
  // 0.015 m.
  const float crowding = Clamp(static_cast<float>(inFull) / Many, 1.0f, Most);
  for (Item& item : items_) {
    if (!item.mesh) continue;
    const PlainerMesh* chosen = nullptr;
    // The plainer triangles are expected behind the full ones in the same index buffer, in the
    // order of PlainerOf. With 3000 full indices and a first step of 1200, the second step starts
    // at 4200.
    std::size_t first = item.mesh->triangles.size(), chosenFirst = 0;
    for (const PlainerMesh& plainer : PlainerOf(*item.mesh)) {
      // Counts on the steps being ordered from the finest to the coarsest.
      if (plainer.metres > item.mayBeOff * crowding) break;
      chosen = &plainer;
      chosenFirst = first;
      first += plainer.triangles.size();
    }
    const Mesh& caster = item.isCaster ? CasterOf(*item.mesh, chosen) : *item.mesh;
    // A caster of its own is drawn whole; first is still 0 from AddWhole. If CasterOf gives back
    // the same mesh, the item goes on to its plainer step like the others.
    if (&caster != item.mesh) {
      item.mesh = &caster;
      item.count = static_cast<int>(caster.triangles.size());
    } else if (chosen) {  // also for shadows of what blend shapes move: a finer one would throw spots onto it
      const bool isPart = item.part >= 0 && !chosen->parts.empty();
      const Mesh::Part part = isPart ? chosen->parts[static_cast<std::size_t>(item.part)]
                                     : Mesh::Part{0, static_cast<int>(chosen->triangles.size())};
      item.first = static_cast<int>(chosenFirst) + part.first;
      item.count = part.count;
    }
  }
}

// By first appearance: what is drawn first must not depend on where things lie in memory.
void DrawList::NumberLooks() {
  byLook_.resize(items_.size());
  std::iota(byLook_.begin(), byLook_.end(), 0u);
  // Puts equal looks side by side, the earliest item in front, so that the loop below can hand its
  // number to the rest of the group. Items that look like A, B, A, B get 0, 1, 0, 1.
  std::sort(byLook_.begin(), byLook_.end(), [&](std::uint32_t left, std::uint32_t right) {
    const Item &a = items_[left], &b = items_[right];
    return a.Look() != b.Look() ? a.Look() < b.Look() : left < right;
  });
  for (std::size_t i = 0; i < byLook_.size(); ++i) {
    const bool isNew = i == 0 || items_[byLook_[i]].Look() != items_[byLook_[i - 1]].Look();
    items_[byLook_[i]].look = isNew ? byLook_[i] : items_[byLook_[i - 1]].look;
  }
}

void DrawList::Send() {
  // Has to come before the numbering, because it changes mesh, first and count, which are part of
  // a look.
  ChoosePlainer();
  NumberLooks();
  // Solid things by what they look like, near ones first; transparent ones from the back to the front.
  std::sort(seen_.begin(), seen_.end(), [&](std::uint32_t left, std::uint32_t right) {
    const Item &a = items_[left], &b = items_[right];
    if (a.stage != b.stage) return a.stage < b.stage;
    const bool isSolid = a.stage == Stage::Opaque || a.stage == Stage::Refracting;
    // Among transparent things the renderer's own order counts before queue and distance; for
    // solid ones the depth test settles what is in front.
    if (!isSolid && a.renderer->sortingOrder != b.renderer->sortingOrder)
      return a.renderer->sortingOrder < b.renderer->sortingOrder;
    if (a.material->queue != b.material->queue) return a.material->queue < b.material->queue;
    if (!isSolid && a.distance != b.distance) return a.distance > b.distance;
    // Sorted by name, not by address, to keep the order the same from run to run.
    if (a.shader != b.shader && a.shader->name != b.shader->name) return a.shader->name < b.shader->name;
    if (a.look != b.look) return a.look < b.look;
    // The item number breaks the last ties, as std::sort doesn't keep equal items in their order.
    return a.distance != b.distance ? a.distance < b.distance : left < right;
  });
  const auto byLook = [&](std::uint32_t left, std::uint32_t right) {
    return items_[left].look != items_[right].look ? items_[left].look < items_[right].look : left < right;
  };
  std::sort(casting_.begin(), casting_.end(), byLook);
  std::sort(whole_.begin(), whole_.end(), byLook);
  std::size_t at = 0;
  for (int stage = 0; stage < static_cast<int>(Stage::Count); ++stage) {
    while (at < seen_.size() && static_cast<int>(items_[seen_[at]].stage) == stage) ++at;
    // Where each stage ends in seen_, which is where the next one begins: stages of 5, 0 and 2
    // items give 5, 5 and 7.
    stageEnds_[stage] = at;
  }
  // Instances are written once for each place in the three orders, so that a run of items is also
  // a run in the buffer. The drawing methods find their list by the sizes of those before it:
  // seen_, casting_, whole_.
  sorted_.clear();
  for (const auto* order : {&seen_, &casting_, &whole_})
    for (const std::uint32_t index : *order) sorted_.push_back(instances_[items_[index].instance]);

  Device& device = *device_;
  // Asked before Get, which is where the array gets made.
  const bool isNew = !device.array.IsAlive();
  glBindVertexArray(device.array.Get());
  const auto fill = [](GLenum target, GLuint buffer, const auto& list) {
    // New storage each time spares the driver from waiting for draws that still read the old one.
    // It has room for at least one element, even for an empty list.
    glBindBuffer(target, buffer);
    glBufferData(target, static_cast<GLsizeiptr>(std::max<std::size_t>(list.size(), 1) * sizeof(list[0])), nullptr,
                 GL_STREAM_DRAW);
    if (!list.empty()) glBufferSubData(target, 0, static_cast<GLsizeiptr>(list.size() * sizeof(list[0])), list.data());
  };
  fill(GL_ARRAY_BUFFER, device.vertices.Get(), device.shapeVertices);
  // The array remembers the buffer bound at this moment, so this must follow the filling of the
  // vertices and come before the instances.
  if (isNew) Gl::DescribeVertices();
  fill(GL_ELEMENT_ARRAY_BUFFER, device.indices.Get(), device.shapeTriangles);
  fill(GL_ARRAY_BUFFER, device.instances.Get(), sorted_);
  glBindVertexArray(0);

  constexpr std::size_t rowLength = 256 * 3;
  // Rounded up: 300 bones are 900 texels and need two rows of 768.
  const int rows = static_cast<int>((bones_.size() + rowLength - 1) / rowLength);
  if (rows == 0) return;
  // The upload reads full rows, so the last one is filled up. No bones can be added after this
  // without Clear, as their numbers would no longer fit.
  bones_.resize(static_cast<std::size_t>(rows) * rowLength);
  glActiveTexture(GL_TEXTURE0 + Gl::Bones);
  // The texture grows but doesn't shrink, so most frames can write into what is there.
  const bool isLarger = rows > device.boneRows || !device.bones.IsAlive();
  glBindTexture(GL_TEXTURE_2D, device.bones.Get());
  if (isLarger) {
    device.boneRows = rows;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, rowLength, rows, 0, GL_RGBA, GL_FLOAT, bones_.data());
    // Textures of 32-bit floats can't be filtered in OpenGL ES 3; with another filter the texture
    // would count as incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  } else {
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, rowLength, rows, GL_RGBA, GL_FLOAT, bones_.data());
  }
}

// ---- Drawing -----------------------------------------------------------------------------------

void DrawList::Draw(Stage stage) {
  const int index = static_cast<int>(stage);
  DrawItems(seen_, index == 0 ? 0 : stageEnds_[index - 1], stageEnds_[index], ~0u, nullptr, false, 0);
  // Drawing solid things turns writing to the stencil on; this ends it for whatever is drawn next.
  Spare(0);
}

void DrawList::DrawWith(unsigned renderLayers, const Material& material, unsigned sparedLayers) {
  // Must come before the drawing, as it sets the test that leaves out pixels of the spared layers.
  Spare(sparedLayers);
  DrawItems(whole_, 0, whole_.size(), renderLayers, &material, false,
            static_cast<std::uint32_t>(seen_.size() + casting_.size()));
  Spare(0);
}

void DrawList::DrawTransparentAgain(unsigned renderLayers) {
  for (const Stage stage : {Stage::EarlyTransparent, Stage::Transparent}) {
    // Reading the end of the stage before works because neither of these two stages is the first.
    const int index = static_cast<int>(stage);
    DrawItems(seen_, stageEnds_[index - 1], stageEnds_[index], renderLayers, nullptr, false, 0);
  }
}

void DrawList::DrawShadows() {
  DrawItems(casting_, 0, casting_.size(), ~0u, nullptr, true, static_cast<std::uint32_t>(seen_.size()));
}

// Every pixel keeps the layers of the solid thing that is seen there.
void DrawList::Spare(unsigned layers) {
  // Passes where the pixel shares no layer with these. Sparing 6 skips a pixel that holds 2 and
  // draws on one that holds 8; with 0 nothing is spared.
  glStencilMask(0);
  glStencilFunc(GL_EQUAL, 0, layers);
}
static void KeepLayers(unsigned layers) {
  glStencilMask(0xff);
  glStencilFunc(GL_ALWAYS, static_cast<GLint>(layers), 0xff);
}

void DrawList::DrawItems(const std::vector<std::uint32_t>& order, std::size_t first, std::size_t last,
                         unsigned renderLayers, const Material* instead, bool isShadow, std::uint32_t firstInstance) {
  // What the last UseMaterial was given; the same again is skipped. It starts without a material,
  // so the first run can't match.
  struct Use {
    const Material* material = nullptr;
    unsigned variant = 0;
    const PropertyBlock *slotBlock = nullptr, *block = nullptr;
    bool receivesShadows = true;
    bool operator==(const Use&) const = default;
  } used;
  for (std::size_t i = first; i < last;) {
    const Item& item = items_[order[i]];
    if ((item.layers & renderLayers) == 0) {
      ++i;
      continue;
    }
    // The run must share its layers as well, since both the filter above and the stencil value
    // hold for the whole call.
    std::size_t end = i + 1;
    while (end < last && items_[order[end]].look == item.look && items_[order[end]].layers == item.layers) ++end;

    // Plain casters share one material whatever they wear, which saves changes of program between
    // them.
    Use use{instead ? instead : isShadow && item.castsPlainly ? &Plain() : item.material};
    use.variant = (item.isSkinned ? Gl::Skinned : Gl::Plain) | (isShadow ? Gl::Shadow : Gl::Plain) |
                  (use.material->blend == Blend::Cutout ? Gl::Cutout : Gl::Plain);
    // The blocks belong to the item's own material and would set foreign values on a substitute.
    if (use.material == item.material) {
      use.slotBlock = item.slotBlock;
      use.block = item.block;
      use.receivesShadows = item.receivesShadows;
    }
    if (use != used) UseMaterial(*use.material, use.variant, use.slotBlock, use.block, use.receivesShadows);
    used = use;
    // Repeated for each run, because UseMaterial sets culling by the material.
    if (isShadow)
      glDisable(GL_CULL_FACE);
    else if (!instead && (item.stage == Stage::Opaque || item.stage == Stage::Refracting))
      KeepLayers(item.layers);
    // Front faces wind clockwise here; a mirrored pose reverses that.
    glFrontFace(item.isMirrored ? GL_CCW : GL_CW);

    const GLuint array = item.mesh ? Gl::Send(*item.mesh).array.Get() : device_->array.Get();
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, device_->instances.Get());
    // OpenGL ES 3.0 can't start at a later instance, so the pointers move instead. With
    // firstInstance 10 and i = 3 they start at 13 * 64 = 832 bytes.
    const std::size_t offset = (firstInstance + i) * sizeof(Instance);
    for (GLuint row = 0; row < 4; ++row)
      glVertexAttribPointer(6 + row, 4, GL_FLOAT, GL_FALSE, sizeof(Instance),
                            reinterpret_cast<const void*>(offset + row * sizeof(Vec4)));
    // The start is given in bytes, four for each index.
    glDrawElementsInstanced(GL_TRIANGLES, item.count, GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(static_cast<std::size_t>(item.first) * 4),
                            static_cast<GLsizei>(end - i));
    ++drawCalls;
    triangles += item.count / 3 * static_cast<int>(end - i);
    i = end;
  }
  glBindVertexArray(0);
}

// Needs the order and the looks from Send. Entries gather by the mesh's path, else its name, else
// the name of the object.
std::vector<PictureCost> DrawList::Costs() const {
  std::map<std::string, PictureCost> costs;
  const auto add = [&](const std::vector<std::uint32_t>& order, int PictureCost::*triangles) {
    for (std::size_t i = 0; i < order.size(); ++i) {
      const Item& item = items_[order[i]];
      const SceneObject& object = item.renderer->Owner();
      const std::string mesh = !item.mesh ? "" : item.mesh->path.empty() ? item.mesh->name : item.mesh->path;
      PictureCost& cost = costs[mesh.empty() ? object.Name() : mesh];
      // Climbs to the root and puts each name in front; the first renderer found stands for the
      // entry.
      if (cost.where.empty())
        for (const SceneObject* above = &object; above; above = above->Parent())
          cost.where = above->Name() + (cost.where.empty() ? "" : "/") + cost.where;
      const bool isNew = i == 0 || items_[order[i - 1]].look != item.look;
      cost.drawCalls += isNew;
      cost.nearest = std::min(cost.nearest, item.distance);
      cost.copies += triangles == &PictureCost::triangles && (!item.mesh || item.first == 0);  // not each slot
      cost.*triangles += item.count / 3;
    }
  };
  add(seen_, &PictureCost::triangles);
  add(casting_, &PictureCost::shadowTriangles);
  std::vector<PictureCost> sorted;
  for (auto& [what, cost] : costs) {
    cost.what = what;
    sorted.push_back(std::move(cost));
  }
  std::ranges::sort(sorted, std::greater(),
                    [](const PictureCost& cost) { return cost.triangles + cost.shadowTriangles; });
  return sorted;
}

// ---- Materials ---------------------------------------------------------------------------------

namespace {

void SetUniform(const Gl::Program::Uniform& uniform, const Vec4& value) {
  // The uniform's type decides how many numbers of the vector are used; other types are passed
  // over. The program must be in use already.
  if (uniform.type == GL_FLOAT)
    glUniform1f(uniform.place, value.x);
  else if (uniform.type == GL_FLOAT_VEC2)
    glUniform2f(uniform.place, value.x, value.y);
  else if (uniform.type == GL_FLOAT_VEC3)
    glUniform3f(uniform.place, value.x, value.y, value.z);
  else if (uniform.type == GL_FLOAT_VEC4)
    glUniform4f(uniform.place, value.x, value.y, value.z, value.w);
  else if (uniform.type == GL_INT || uniform.type == GL_BOOL)
    glUniform1i(uniform.place, static_cast<int>(value.x));
}

void SetGlobals(Gl::Program& program) {
  const GlobalValues& globals = Globals();
  // A program keeps its uniforms between uses, so the globals are sent again only after they have
  // changed.
  if (program.globalsVersion == globals.version) return;
  program.globalsVersion = globals.version;
  for (const auto& uniform : program.globals) {
    const auto found = globals.values.find(uniform.name);
    // What nobody has set counts as 0. Vectors and numbers lie in the first column of the matrix.
    const Mat4 value = found == globals.values.end() ? Mat4(0.0f) : found->second;
    if (uniform.type == GL_FLOAT_MAT4)
      glUniformMatrix4fv(uniform.place, 1, GL_FALSE, &value[0][0]);
    else
      SetUniform(uniform, value[0]);
  }
}

void SetState(const Material& material) {
  const auto set = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
  const bool isSolid = material.blend == Blend::Opaque || material.blend == Blend::Cutout;
  set(GL_BLEND, !isSolid);
  set(GL_SAMPLE_ALPHA_TO_COVERAGE, material.blend == Blend::Cutout);
  set(GL_CULL_FACE, !material.doubleSided);
  // Alpha has factors of its own, so that cover adds up: 0.5 over 0.5 gives 0.5 + 0.5 * 0.5 =
  // 0.75.
  glBlendFuncSeparate(GL_SRC_ALPHA, material.blend == Blend::Additive ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                      GL_ONE_MINUS_SRC_ALPHA);
  // Transparent things don't write depth, whatever the material says, or they would hide others
  // behind them.
  glDepthMask(isSolid && material.writeDepth);
  glDepthFunc(material.depthTest == DepthTest::Always ? GL_ALWAYS : GL_LEQUAL);
}

}  // namespace

// A value is looked for in the slot's block, then in the renderer's, then in the material, and
// last in the shader's own defaults.
void UseMaterial(const Material& material, unsigned variant, const PropertyBlock* slotBlock, const PropertyBlock* block,
                 bool receiveShadows) {
  Gl::Program& program = Gl::ProgramFor(Shader::Named(material.shader), variant);
  // Comes first, because the uniform calls below act on the program in use.
  glUseProgram(program.name);
  SetState(material);
  SetGlobals(program);
  // A negative place means that this program has no such uniform.
  if (program.nearer >= 0) glUniform1f(program.nearer, material.depthOffset);
  if (program.receiveShadows >= 0) glUniform1f(program.receiveShadows, receiveShadows ? 1.0f : 0.0f);
  if (program.additive >= 0) glUniform1f(program.additive, material.blend == Blend::Additive ? 1.0f : 0.0f);
  for (const auto& keyword : program.keywords) glUniform1i(keyword.place, material.HasKeyword(keyword.name));
  for (const auto& uniform : program.properties) {
    const MaterialValue* value = slotBlock ? slotBlock->Find(uniform.name) : nullptr;
    if (!value && block) value = block->Find(uniform.name);
    if (!value) value = material.properties.Find(uniform.name);
    if (uniform.unit < 0) {
      SetUniform(uniform, AsVector(value ? *value : uniform.property->value));
      continue;
    }
    const auto* texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    // A missing or empty texture, or a value of another kind, falls back to the built one that the
    // shader names.
    const GLuint name = texture && *texture ? Gl::Send(**texture) : Gl::BuiltTexture(uniform.property->builtTexture);
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(uniform.unit));
    glBindTexture(GL_TEXTURE_2D, name);
  }
}

}  // namespace Engine
