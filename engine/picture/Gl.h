// OpenGL ES 3.0: names that free themselves, and programs made of shader texts. For the picture's own sources.
#pragma once

#include <GLES3/gl3.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/picture/Material.h"
#include "engine/picture/Mesh.h"
#include "engine/picture/MeshThin.h"
#include "engine/picture/Shader.h"

namespace Engine::Gl {

int Session();  // another one for every context; 0 while there is none
void SetSession(int session);

// Lives as long as its context at most, and is made anew in the next one.
template <void (*Make)(GLsizei, GLuint*), void (*Free)(GLsizei, const GLuint*)>
class Name {
 public:
  Name() = default;
  Name(const Name&) = delete;
  Name& operator=(const Name&) = delete;
  ~Name() { Reset(); }
  bool IsAlive() const { return name_ != 0 && session_ == Session(); }
  GLuint Get() {
    if (!IsAlive()) {
      Make(1, &name_);
      session_ = Session();
    }
    return name_;
  }
  void Reset() {
    if (IsAlive()) Free(1, &name_);
    name_ = 0;
  }

 private:
  GLuint name_ = 0;
  int session_ = 0;
};
inline void MakeBuffers(GLsizei n, GLuint* names) { glGenBuffers(n, names); }
inline void FreeBuffers(GLsizei n, const GLuint* names) { glDeleteBuffers(n, names); }
inline void MakeArrays(GLsizei n, GLuint* names) { glGenVertexArrays(n, names); }
inline void FreeArrays(GLsizei n, const GLuint* names) { glDeleteVertexArrays(n, names); }
inline void MakeTextures(GLsizei n, GLuint* names) { glGenTextures(n, names); }
inline void FreeTextures(GLsizei n, const GLuint* names) { glDeleteTextures(n, names); }
inline void MakeFramebuffers(GLsizei n, GLuint* names) { glGenFramebuffers(n, names); }
inline void FreeFramebuffers(GLsizei n, const GLuint* names) { glDeleteFramebuffers(n, names); }
inline void MakeRenderbuffers(GLsizei n, GLuint* names) { glGenRenderbuffers(n, names); }
inline void FreeRenderbuffers(GLsizei n, const GLuint* names) { glDeleteRenderbuffers(n, names); }
using Buffer = Name<MakeBuffers, FreeBuffers>;
using VertexArray = Name<MakeArrays, FreeArrays>;
using TextureName = Name<MakeTextures, FreeTextures>;
using Framebuffer = Name<MakeFramebuffers, FreeFramebuffers>;
using Renderbuffer = Name<MakeRenderbuffers, FreeRenderbuffers>;

// ---- Programs ----------------------------------------------------------------------------------

// Places of the textures that the engine itself binds; a material's come after them.
enum Unit : int { ShadowMap, ScenePicture, SceneDepth, Bones, FirstOfMaterial, Uploading = 15 };

enum Variant : unsigned { Plain = 0, Skinned = 1, Cutout = 2, Shadow = 4, FullScreen = 8 };

struct Program {
  struct Uniform {
    GLint place;
    int unit;                          // of a texture, else −1
    const Shader::Property* property;  // or a keyword, or a global value
    std::string name;
    GLenum type;
  };
  GLuint name = 0;
  std::vector<Uniform> properties, keywords, globals;
  GLint nearer = -1, receiveShadows = -1, additive = -1;
  int globalsVersion = 0;
};

Program& ProgramFor(const Shader& shader, unsigned variant);
// A picture worked over by one of the texts in Shaders/Engine.
struct Filter {
  GLuint name = 0;
  GLint Place(const char* uniform) const { return glGetUniformLocation(name, uniform); }
};
Filter& FilterNamed(const char* text);
GLuint Link(const std::string& vertex, const std::string& pixel,
            const std::string& name);  // logs what is wrong; 0 then
void ForgetPrograms();

// ---- Meshes and textures -----------------------------------------------------------------------

struct Vertex {
  Vec3 position;
  std::int16_t normal[4];  // × 32767
  Vec2 uv;
  std::uint16_t color[4];  // half floats
};
static_assert(sizeof(Vertex) == 36);
Vertex MakeVertex(Vec3 position, Vec3 normal, Vec2 uv, Color color);
void DescribeVertices();  // of the bound buffer, to the bound vertex array

GLuint Send(const Texture& texture);
GLuint BuiltTexture(const std::string& name);

}  // namespace Engine::Gl

namespace Engine {

struct Mesh::OnDevice {
  Gl::VertexArray array;
  Gl::Buffer vertices, skin, indices;
  int version = -1;
  std::shared_ptr<const std::vector<PlainerMesh>> plainer;  // their triangles follow the mesh's own: MeshThin.h
  std::unique_ptr<Mesh> caster, farCaster;                  // what throws its shadow
  int plainerVersion = -1;                                  // of the mesh that all these were made from
};
struct Texture::OnDevice {
  Gl::TextureName name;
  int version = -1;
};
namespace Gl {
Mesh::OnDevice& Send(const Mesh& mesh);  // if it has changed
}

}  // namespace Engine
