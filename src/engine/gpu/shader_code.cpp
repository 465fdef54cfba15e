#include "engine/gpu/shader_code.h"

#include <regex>
#include <sstream>

#include <fmt/format.h>

#include "engine/gpu/gpu_info.h"
#include "engine/gpu/program_cache.h"

namespace Engine::Gpu {
namespace {

constexpr std::string_view kVertexInputs = R"(
layout(location = 0) in vec4 inPosition;
layout(location = 1) in vec3 inNormal;
layout(location = 2) in vec4 inTangent;
layout(location = 3) in vec4 inColor;
layout(location = 4) in vec4 inUv0;
layout(location = 5) in vec4 inUv1;
layout(location = 6) in vec4 inUv2;
layout(location = 7) in vec4 inUv3;
)";

/// What shaders of OpenGL ES have to say, and those of desktop OpenGL needn't.
constexpr std::string_view kPrecisions = R"(
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DMS;
precision highp sampler2DShadow;
precision highp image2D;
)";

/// What stands in front of a stage's own texts.
std::string BeginOf(GLenum stage, ShaderLanguage language) {
  static constexpr std::string_view kVersions[] = {
      "450 core", "310 es\n#extension GL_EXT_geometry_shader : enable", "320 es"};
  const std::string_view name =
      stage == GL_VERTEX_SHADER     ? "VERTEX"
      : stage == GL_GEOMETRY_SHADER ? "GEOMETRY"
      : stage == GL_FRAGMENT_SHADER ? "FRAGMENT"
                                    : "COMPUTE";
  return fmt::format(
      "#version {}\n#define {} 1\n{}{}", kVersions[static_cast<size_t>(language)], name,
      language == ShaderLanguage::Desktop450 ? "" : kPrecisions, stage == GL_VERTEX_SHADER ? kVertexInputs : "");
}

/// Compilers number the lines of a whole stage. Each shader in it has so many numbers to itself. GLSL has a number for the
/// file, too, but Mesa forgets it in some messages.
constexpr size_t kLinesOfShader = 100'000;

/// Takes a compiler's log apart, whose lines begin with an unused number and that of a line.
void Explain(std::string_view log, const ShaderCode& code, std::vector<ShaderMistake>& mistakes) {
  static const std::regex kLine(R"((?:ERROR: )?\d+[:(](\d+)\)?(?:\(\d+\))?\s*:\s*(.*))");
  std::istringstream lines{std::string(log)};
  for (std::string line; std::getline(lines, line);) {
    std::smatch parts;
    if (line.empty() || line.find("warning") != line.npos) continue;
    if (!std::regex_match(line, parts, kLine)) {
      mistakes.push_back({code.common.back().shader, 0, line});
      continue;
    }
    const size_t whole = std::stoul(parts[1]);
    const std::string& shader = code.common[std::min(whole / kLinesOfShader, code.common.size() - 1)].shader;
    const auto number = static_cast<int32_t>(whole % kLinesOfShader);
    const bool isKnown = !mistakes.empty() && mistakes.back().shader == shader && mistakes.back().line == number;
    if (!isKnown) mistakes.push_back({shader, number, parts[2]});  // what else is said of a line follows from the first
  }
}

template <class Get>
std::string LogOf(GLuint object, Get get) {
  std::string log(4096, '\0');
  GLsizei length = 0;
  get(object, static_cast<GLsizei>(log.size()), &length, log.data());
  log.resize(static_cast<size_t>(length));
  return log;
}

/// A text in which each "#line 12" says whose lines it counts, too.
std::string Numbered(std::string_view code, size_t shader) {
  constexpr std::string_view kLine = "#line ";
  std::string numbered = fmt::format("{}{}\n", kLine, shader * kLinesOfShader + 1);
  std::istringstream lines{std::string(code)};
  for (std::string line; std::getline(lines, line);) {
    const bool counts = line.starts_with(kLine);
    numbered +=
        counts ? fmt::format("{}{}", kLine, shader * kLinesOfShader + std::stoul(line.substr(kLine.size()))) : line;
    numbered += '\n';
  }
  return numbered;
}

/// The whole text of each stage.
std::vector<std::string> TextsOf(const ShaderCode& code, ShaderLanguage language) {
  std::vector<std::string> texts;
  for (const ShaderCode::Stage& stage : code.stages) {
    std::string& text = texts.emplace_back(BeginOf(stage.kind, language));
    for (size_t i = 0; i < code.common.size(); ++i) text += Numbered(code.common[i].code, i);
    text += Numbered(stage.code, code.common.size() - 1);
  }
  return texts;
}

/// Every device reads storage buffers in compute shaders, and not every one anywhere else.
bool NeedsMissingBuffers(GLuint program, const ShaderCode& code) {
  if (code.stages.front().kind == GL_COMPUTE_SHADER || GpuInfo::Get().readsBuffersInFragments) return false;
  GLint buffers = 0;
  glGetProgramInterfaceiv(program, GL_SHADER_STORAGE_BLOCK, GL_ACTIVE_RESOURCES, &buffers);
  return buffers > 0;
}

/// Returns 0 after adding what is wrong.
GLuint LinkTexts(const ShaderCode& code, std::span<const std::string> texts, std::vector<ShaderMistake>& mistakes) {
  const GLuint program = glCreateProgram();
  for (size_t i = 0; i < texts.size(); ++i) {
    if (code.stages[i].kind == GL_GEOMETRY_SHADER && !GpuInfo::Get().hasGeometryStages) {
      mistakes.push_back({code.common.back().shader, 0, "The device has no geometry stages."});
      continue;
    }
    const GLuint shader = glCreateShader(code.stages[i].kind);
    const GLchar* text = texts[i].data();
    const auto length = static_cast<GLint>(texts[i].size());
    glShaderSource(shader, 1, &text, &length);
    glCompileShader(shader);
    GLint isCompiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (isCompiled) glAttachShader(program, shader);
    else Explain(LogOf(shader, glGetShaderInfoLog), code, mistakes);
    glDeleteShader(shader);  // it stays as long as the program
  }
  GLint isLinked = GL_FALSE;
  if (mistakes.empty()) {
    glProgramParameteri(program, GL_PROGRAM_BINARY_RETRIEVABLE_HINT, GL_TRUE);
    glLinkProgram(program);
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) Explain(LogOf(program, glGetProgramInfoLog), code, mistakes);
  }
  if (isLinked && NeedsMissingBuffers(program, code)) {
    mistakes.push_back({code.common.back().shader, 0, "The device reads buffers in compute shaders only."});
    isLinked = GL_FALSE;
  }
  if (isLinked) return program;
  glDeleteProgram(program);
  return 0;
}

}  // namespace

GLuint ShaderCode::Link(std::string_view name) const {
  Start();
  const std::vector<std::string> texts = TextsOf(*this, GpuInfo::Get().language);
  const Text file = ProgramCache::FileFor(texts);
  if (const GLuint kept = ProgramCache::Load(file); kept != 0) return kept;
  std::vector<ShaderMistake> mistakes;
  const GLuint program = LinkTexts(*this, texts, mistakes);
  if (program == 0) {
    std::string message = fmt::format("Shader {} can't be compiled.", name);
    for (const auto& [shader, line, text] : mistakes) message += fmt::format("\n{}:{}: {}", shader, line, text);
    throw InvalidOperationException(message);
  }
  Trace(fmt::format("compile {}", name));
  ProgramCache::Save(file, program);
  return program;
}

std::vector<ShaderMistake> ShaderCode::MistakesOnTablets() const {
  Start();
  std::vector<ShaderMistake> mistakes;
  glDeleteProgram(LinkTexts(*this, TextsOf(*this, ShaderLanguage::Es310), mistakes));
  return mistakes;
}

}  // namespace Engine::Gpu
