/*
 * Turns meshes and textures from ordinary memory into OpenGL buffers and textures, and sends them
 * again when their version changes or their context has gone. Both Send functions compare the
 * version noted at the last upload and ask whether the name is alive, so an unchanged thing
 * returns early. The session number is the state they share: a name made in an earlier session no
 * longer counts, and Get makes a new one. MakeVertex packs what DescribeVertices describes, so a
 * change to one needs the same change in the other.
 */
#include <glm/gtc/packing.hpp>

#include "engine/picture/Gl.h"

namespace Engine::Gl {

namespace {
// A name made in session 3 is dead once this is 0 or 4; Reset then drops its number without
// calling the driver.
int session = 0;
}
int Session() { return session; }
void SetSession(int value) { session = value; }

// Packs one vertex into the 36 bytes of the buffer. A normal component of 0.5 becomes 16383, which
// the shader reads as about 0.5 again.
Vertex MakeVertex(Vec3 position, Vec3 normal, Vec2 uv, Color color) {
  Vertex vertex;
  vertex.position = position;
  vertex.uv = uv;
  // Clamped first, because 1.2 would become 39320, more than 16 signed bits hold.
  for (int i = 0; i < 3; ++i) vertex.normal[i] = static_cast<std::int16_t>(Clamp(normal[i], -1.0f, 1.0f) * 32767.0f);
  vertex.normal[3] = 0;
  // Half floats end at 65504; the limit keeps brighter colours from becoming infinite.
  const std::uint64_t packed = glm::packHalf4x16(glm::min(Vec4(color), Vec4(60000.0f)));
  // The first component lies in the lowest 16 bits, so shifts by 0, 16, 32 and 48 keep the order.
  for (int i = 0; i < 4; ++i) vertex.color[i] = static_cast<std::uint16_t>(packed >> (16 * i));
  return vertex;
}

// Vertex array and vertex buffer must both be bound before: the array notes the buffer that is
// bound when a pointer is set.
void DescribeVertices() {
  const auto at = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };
  glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, position)));
  glVertexAttribPointer(1, 3, GL_SHORT, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, normal)));
  glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, uv)));
  glVertexAttribPointer(3, 4, GL_HALF_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, color)));
  for (GLuint i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
  // Places 6 to 9 step once per instance instead of once per vertex. They get no pointers here,
  // and 4 and 5 are left to the skin.
  for (GLuint i = 6; i < 10; ++i) {
    glEnableVertexAttribArray(i);
    glVertexAttribDivisor(i, 1);
  }
}

// After an upload no vertex array is bound, while the early return leaves the binding as it was;
// callers bind the array themselves.
Mesh::OnDevice& Send(const Mesh& mesh) {
  Mesh::OnDevice& device = mesh.device.Get();
  if (device.version == mesh.version && device.array.IsAlive()) return device;
  // Asked before Get below makes the array, since afterwards it would be alive in either case.
  const bool isNew = !device.array.IsAlive();
  // A mesh that has reached version 3 is taken for one that keeps changing.
  const GLenum usage = mesh.version > 2 ? GL_STREAM_DRAW : GL_STATIC_DRAW;

  static std::vector<Vertex> vertices;
  vertices.resize(mesh.positions.size());
  // Lists shorter than the positions are filled up: the normal with Up, the place in the texture
  // with zero, the colour with the default.
  for (std::size_t i = 0; i < vertices.size(); ++i)
    vertices[i] =
        MakeVertex(mesh.positions[i], i < mesh.normals.size() ? mesh.normals[i] : Up,
                   i < mesh.uvs.size() ? mesh.uvs[i] : Vec2{}, i < mesh.colors.size() ? mesh.colors[i] : Color());
  glBindVertexArray(device.array.Get());
  glBindBuffer(GL_ARRAY_BUFFER, device.vertices.Get());
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(Vertex)), vertices.data(), usage);
  // The pointers name the buffer and not its contents, so new data needs no new description.
  if (isNew) DescribeVertices();

  // A skin counts when there is one set of weights for every position; otherwise places 4 and 5
  // are not touched.
  if (mesh.boneWeights.size() == mesh.positions.size() && !mesh.boneWeights.empty()) {
    struct Skin {
      std::uint8_t bones[4];
      std::uint16_t weights[4];
    };
    std::vector<Skin> skin(mesh.boneWeights.size());
    for (std::size_t i = 0; i < skin.size(); ++i)
      for (int k = 0; k < 4; ++k) {
        // A bone's number has one byte, so it must lie between 0 and 255.
        skin[i].bones[k] = static_cast<std::uint8_t>(mesh.boneWeights[i].bones[k]);
        // The half rounds to the nearest step: a weight of 0.25 gives 16384.
        skin[i].weights[k] = static_cast<std::uint16_t>(Clamp01(mesh.boneWeights[i].weights[k]) * 65535.0f + 0.5f);
      }
    glBindBuffer(GL_ARRAY_BUFFER, device.skin.Get());
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(skin.size() * sizeof(Skin)), skin.data(), usage);
    glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(Skin), nullptr);
    glVertexAttribPointer(5, 4, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(Skin),
                          reinterpret_cast<const void*>(offsetof(Skin, weights)));
    glEnableVertexAttribArray(4);
    glEnableVertexAttribArray(5);
  }
  // This binding belongs to the vertex array, so it has to happen before the array is let go.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, device.indices.Get());
  const auto plainer = PlainerOf(mesh);
  if (plainer.empty()) {
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(mesh.triangles.size() * 4), mesh.triangles.data(),
                 usage);
  } else {
    static std::vector<std::uint32_t> triangles;
    // The plainer meshes use the same vertices, so their indices are appended unchanged. After 300
    // indices of the mesh itself, the first plainer one starts at byte 1200.
    triangles = mesh.triangles;
    for (const PlainerMesh& one : plainer)
      triangles.insert(triangles.end(), one.triangles.begin(), one.triangles.end());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * 4), triangles.data(), usage);
  }
  device.version = mesh.version;
  glBindVertexArray(0);
  return device;
}

GLuint Send(const Texture& texture) {
  Texture::OnDevice& device = texture.device.Get();
  if (device.version == texture.version && device.name.IsAlive()) return device.name.Get();
  // The last unit is kept for uploads, so textures bound for drawing stay where they are. It
  // remains the active unit afterwards.
  glActiveTexture(GL_TEXTURE0 + Uploading);
  glBindTexture(GL_TEXTURE_2D, device.name.Get());
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  // Colours that aren't linear are stored as sRGB, and the chip turns them linear when a shader
  // samples them.
  glTexImage2D(GL_TEXTURE_2D, 0, texture.linear ? GL_RGBA8 : GL_SRGB8_ALPHA8, texture.width, texture.height, 0, GL_RGBA,
               GL_UNSIGNED_BYTE, texture.pixels.data());
  if (texture.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  const GLint wrap = texture.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.smooth ? GL_LINEAR : GL_NEAREST);
  // A mipmap filter on a texture without mipmaps would make it incomplete, and it would be sampled
  // as black.
  const GLint small = texture.mipmaps ? (texture.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST)
                                      : (texture.smooth ? GL_LINEAR : GL_NEAREST);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small);
  device.version = texture.version;
  return device.name.Get();
}

// Makes small textures by name and keeps them for the program's life; Send uploads them again in a
// new context. A name other than "black", "gray" or "dot" gives a white pixel.
GLuint BuiltTexture(const std::string& name) {
  static std::map<std::string, std::shared_ptr<Texture>> built;
  auto& texture = built[name];
  if (texture) return Send(*texture);
  const int size = name == "dot" ? 64 : 1;
  texture = std::make_shared<Texture>(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float middle = static_cast<float>(size - 1) * 0.5f;
      // For the dot the middle is 31.5, so out is 1 at the middle of an edge, where the alpha's
      // argument reaches 0; it is 1 or more up to 0.13. A single pixel has its middle at 0, and
      // the max avoids dividing by that.
      const float out = Distance(Vec2(x, y), Vec2(middle)) / std::max(middle, 1.0f);
      const float gray = name == "black" ? 0.0f : name == "gray" ? 0.5f : 1.0f;
      texture->Set(x, y, {gray, gray, gray, name == "dot" ? SmoothStep01(1.15f - out * 1.15f) : 1.0f});
    }
  texture->mipmaps = size > 1;
  return Send(*texture);
}

}  // namespace Engine::Gl
