/*
 * Builds shader programs from texts when they are first asked for and keeps them until
 * ForgetPrograms. ProgramFor joins a header of defines, the engine's texts and the shader's own,
 * links them, and has Describe sort the uniforms into those of the engine, keywords, properties
 * and globals. FilterNamed does the same more simply for work on whole pictures. The finished
 * programs lie in one shared store, which must be emptied while their context still exists.
 */
#include <map>

#include "engine/core/Log.h"
#include "engine/picture/Gl.h"

namespace Engine::Gl {

namespace {

// Shaders are known by their address, so one must stay where it is while its programs are kept.
// Entries of a map don't move, so references handed out stay good when others are added.
struct Programs {
  std::map<std::pair<const Shader*, unsigned>, Program> shaders;
  std::map<std::string, Filter> filters;
};
Programs& All() {
  static Programs programs;
  return programs;
}

// Gives 0 on failure, after logging the driver's message, cut to what 2000 bytes hold.
GLuint Compile(GLenum stage, const std::string& text, const std::string& name) {
  const GLuint shader = glCreateShader(stage);
  const char* source = text.c_str();
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  GLint done = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
  if (done) return shader;
  char problem[2000] = "";
  glGetShaderInfoLog(shader, sizeof(problem), nullptr, problem);
  Log::Error(fmt::format("Shader '{}', {} stage:\n{}", name, stage == GL_VERTEX_SHADER ? "vertex" : "pixel", problem));
  glDeleteShader(shader);
  return 0;
}

// The line directive at the end makes the text that follows count from 1 again, so errors name
// lines of that text and not of the whole.
std::string EngineText(const char* name) {
  return Assets::Text(fmt::format("Shaders/Engine/{}.glsl", name)) + "\n#line 1\n";
}

// The version has to be the first line of the source. Variant 5, for example, is Skinned and
// Shadow, and defines both words.
std::string Header(const Shader& shader, unsigned variant) {
  std::string header = "#version 300 es\n";
  if (variant & Skinned) header += "#define SKINNED\n";
  if (variant & Cutout) header += "#define CUTOUT\n";
  if (variant & Shadow) header += "#define SHADOW\n";
  if (variant & FullScreen) header += "#define FULLSCREEN\n";
  if (shader.bends && !(variant & FullScreen)) header += "#define BENDS\n";
  return header;
}

// Needs a linked program and leaves it in use, because glUniform1i sets values of the program in
// use.
void Describe(Program& program, const Shader& shader) {
  glUseProgram(program.name);
  // A program that doesn't read the Frame block has no index for it; the others take the block
  // from binding point 0.
  if (const GLuint block = glGetUniformBlockIndex(program.name, "Frame"); block != GL_INVALID_INDEX)
    glUniformBlockBinding(program.name, block, 0);
  // Textures of the material get units from 4 on in the order the driver lists them. Units 4 to 14
  // lie below the one for uploads, so eleven fit.
  int unit = FirstOfMaterial;
  GLint count = 0;
  glGetProgramiv(program.name, GL_ACTIVE_UNIFORMS, &count);
  for (GLint i = 0; i < count; ++i) {
    char text[200] = "";
    GLint size = 0;
    GLenum type = 0;
    glGetActiveUniform(program.name, static_cast<GLuint>(i), sizeof(text), nullptr, &size, &type, text);
    const GLint place = glGetUniformLocation(program.name, text);
    const std::string name = text;
    // Members of a uniform block are listed too but have no place of their own.
    if (place < 0) continue;
    if (name == "eShadowMap")
      glUniform1i(place, ShadowMap);
    else if (name == "eScenePicture")
      glUniform1i(place, ScenePicture);
    else if (name == "eSceneDepth")
      glUniform1i(place, SceneDepth);
    else if (name == "eBones")
      glUniform1i(place, Bones);
    else if (name == "eNearer")
      program.nearer = place;
    else if (name == "eReceiveShadows")
      program.receiveShadows = place;
    else if (name == "eAdditive")
      program.additive = place;
    else if (std::find(shader.keywords.begin(), shader.keywords.end(), name) != shader.keywords.end())
      program.keywords.push_back({place, -1, nullptr, name, type});
    else if (const Shader::Property* property = shader.Find(name)) {
      // Just a sampler2D takes a unit, and the next one gets the number after it; other properties
      // are marked with −1.
      const bool isTexture = type == GL_SAMPLER_2D;
      if (isTexture) glUniform1i(place, unit);
      program.properties.push_back({place, isTexture ? unit++ : -1, property, name, type});
    } else {
      // A name that neither the engine nor the shader knows is kept as a global value.
      program.globals.push_back({place, -1, nullptr, name, type});
    }
  }
}

}  // namespace

// The name serves the log alone. The result is 0 when a stage or the linking fails.
GLuint Link(const std::string& vertex, const std::string& pixel, const std::string& name) {
  const GLuint first = Compile(GL_VERTEX_SHADER, vertex, name), second = Compile(GL_FRAGMENT_SHADER, pixel, name);
  if (!first || !second) return 0;
  const GLuint program = glCreateProgram();
  glAttachShader(program, first);
  glAttachShader(program, second);
  glLinkProgram(program);
  // Attached stages are merely marked here; the driver frees them together with the program.
  glDeleteShader(first);
  glDeleteShader(second);
  GLint done = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &done);
  if (done) return program;
  char problem[2000] = "";
  glGetProgramInfoLog(program, sizeof(problem), nullptr, problem);
  Log::Error(fmt::format("Shader '{}':\n{}", name, problem));
  glDeleteProgram(program);
  return 0;
}

// Gives the program of a shader in one variant, built at the first call. The reference holds until
// ForgetPrograms.
Program& ProgramFor(const Shader& shader, unsigned variant) {
  auto& programs = All().shaders;
  if (const auto found = programs.find({&shader, variant}); found != programs.end()) return found->second;
  const std::string header = Header(shader, variant) + EngineText("Common");
  Program program;
  // A full-screen variant leaves out the shader's own vertex text.
  program.name = Link(header + EngineText("Vertex") + shader.common + ((variant & FullScreen) ? "" : shader.vertex),
                      header + EngineText("Pixel") + shader.common + shader.pixel, shader.name);
  // A failed shader takes over a copy of Lit's program with Lit's uniforms. If Lit fails itself,
  // the name stays 0. Either result is stored, so a broken text is compiled and logged once and
  // not at every draw.
  if (program.name)
    Describe(program, shader);
  else if (shader.name != "Lit")
    program = ProgramFor(Shader::Named("Lit"), variant);  // seen, though not as it should be
  return programs.emplace(std::pair(&shader, variant), std::move(program)).first->second;
}

// One that failed keeps the name 0 and is tried again at the next call.
Filter& FilterNamed(const char* text) {
  Filter& filter = All().filters[text];
  if (filter.name) return filter;
  // Needs no vertex data: vertices 0, 1 and 2 give the corners (−1, −1), (3, −1) and (−1, 3), a
  // triangle that covers the whole picture. Inside it vUv runs from 0 to 1.
  const std::string vertex =
      "#version 300 es\nout highp vec2 vUv;\nvoid main() {\n"
      "  vec2 corner = vec2(float(gl_VertexID & 1) * 2.0, float(gl_VertexID >> 1) * 2.0);\n"
      "  vUv = corner;\n  gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);\n}\n";
  filter.name = Link(vertex,
                     "#version 300 es\nprecision highp float;\nprecision highp sampler2D;\n#line 1\n" +
                         Assets::Text(fmt::format("Shaders/Engine/{}.glsl", text)),
                     text);
  return filter;
}

// Failed entries need no check, as OpenGL ignores deleting 0. References from ProgramFor and
// FilterNamed end here.
void ForgetPrograms() {
  for (auto& [key, program] : All().shaders) glDeleteProgram(program.name);
  for (auto& [key, filter] : All().filters) glDeleteProgram(filter.name);
  All() = {};
}

}  // namespace Engine::Gl
