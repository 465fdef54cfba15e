/*
 * Takes a shader's text apart into passes, kernels, properties and common code, and compiles
 * programs from them when they are first needed. Parse feeds a Parser line by line, which fills
 * one ShaderSource and throws at the first mistake. CodeOf then puts the keywords' defines, the
 * engine's header, the includes and the common text in front of a pass or kernel. VariantOf and
 * KernelAt link the result and keep it in _programs, failures included, so that each is reported
 * once and not at every draw.
 */
#include "engine/gpu/shader_source.h"

#include <algorithm>
#include <set>
#include <sstream>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/gpu/gpu_info.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/shader_program.h"

namespace Engine::Gpu {
namespace {

/// In front of every stage: what the engine knows of each draw.
constexpr std::string_view kHeader = R"(
#if defined(INSTANCED) && defined(VERTEX)
layout(std140) uniform _Copies { mat4 _places[256]; };
uniform int _FirstCopy;
#define _ToWorld _places[gl_InstanceID]
#define _Instance (_FirstCopy + gl_InstanceID)
#else
uniform mat4 _ToWorld;
const int _Instance = 0;  // the number of the copy that is drawn, for vertex stages
#endif
#define _ToLocal inverse(_ToWorld)
uniform mat4 _View;
uniform mat4 _Projection;
uniform mat4 _ViewProjection;
uniform vec4 _CameraPosition;
uniform vec4 _ScreenSize;  // of the target that is drawn into: width and height, and 1 divided by each
uniform vec4 _Time;  // a twentieth of the seconds, the seconds, and two and three times as many
#ifdef TOP_LEFT
uniform float _TargetSide;  // -1 while everything is drawn upside down, as such devices need it in textures
#else
const float _TargetSide = 1.0;
#endif

/// Turns a normal of the object into the world, also where the object is stretched or flat. Its length isn't 1.
vec3 WorldNormal(vec3 normal) {
  mat3 axes = mat3(_ToWorld);
  float side = determinant(axes) < 0.0 ? -1.0 : 1.0;
  return mat3(cross(axes[1], axes[2]), cross(axes[2], axes[0]), cross(axes[0], axes[1])) * normal * side;
}
)";
// Used by passes without a vertex stage of their own; fragment stages can take the four outputs by
// these names. The normal goes out as WorldNormal gives it, so a fragment stage that needs length
// 1 has to normalize it.
constexpr std::string_view kMeshVertex = R"(
invariant gl_Position;  // passes compare their depths
uniform vec4 _MainTex_ST;
out vec2 uv; out vec4 color; out vec3 normal; out vec3 worldPosition;
void main() {
  vec4 world = _ToWorld * vec4(inPosition.xyz, 1.0);
  uv = inUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
  color = inColor;
  normal = WorldNormal(inNormal);
  worldPosition = world.xyz;
  gl_Position = _ViewProjection * world;
}
)";
// One triangle covers the target, without a mesh: vertices 0, 1 and 2 get uv (0,0), (2,0) and
// (0,2), hence positions (-1,-1), (3,-1) and (-1,3). _TargetSide then turns it over where needed.
constexpr std::string_view kFullscreenVertex = R"(
out vec2 uv;
void main() {
  uv = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
  gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0) * vec4(1.0, _TargetSide, 1.0, 1.0);
}
)";

struct Choice {
  std::string_view name;
  GLenum value;
};
constexpr Choice kCulls[] = {{"back", GL_BACK}, {"front", GL_FRONT}, {"off", 0}};
// "always" is 0 and not GL_ALWAYS, because Apply takes 0 as leave to switch the test off
// altogether.
constexpr Choice kTests[] = {{"always", 0},       {"less", GL_LESS},       {"less-equal", GL_LEQUAL},
                             {"equal", GL_EQUAL}, {"greater", GL_GREATER}, {"greater-equal", GL_GEQUAL},
                             {"never", GL_NEVER}};
constexpr Choice kFactors[] = {
    {"one", GL_ONE},
    {"zero", GL_ZERO},
    {"source-alpha", GL_SRC_ALPHA},
    {"one-minus-source-alpha", GL_ONE_MINUS_SRC_ALPHA},
    {"source-color", GL_SRC_COLOR},
    {"one-minus-source-color", GL_ONE_MINUS_SRC_COLOR},
    {"target-color", GL_DST_COLOR},
    {"one-minus-target-color", GL_ONE_MINUS_DST_COLOR},
    {"target-alpha", GL_DST_ALPHA},
    {"one-minus-target-alpha", GL_ONE_MINUS_DST_ALPHA}};

// Two modes: while _code is set, lines indented far enough go into it untouched; other lines are
// read as directives or stages.
class Parser {
 public:
  explicit Parser(ShaderSource& source) : _source(source) {}

  void Take(std::string_view line) {
    ++_line;
    // Only blanks count as indentation. A line of nothing but blanks has its own length as its
    // indent.
    const size_t indent = std::min(line.find_first_not_of(' '), line.size());
    // This comes before remarks are cut off, so the preprocessor's lines, such as #define, survive
    // inside code.
    if (_code && indent >= _codeIndent) {
      _code->append(line).push_back('\n');
      return;
    }
    if (const size_t remark = line.find('#'); remark != line.npos) line = line.substr(0, remark);
    std::istringstream words{std::string(line)};
    std::string directive;
    // A blank line, or one with only a remark, holds no word and so doesn't end the code above it.
    if (words >> directive) TakeDirective(directive, words, indent);
    else if (_code) _code->push_back('\n');  // keeps the compiler's line numbers
  }

 private:
  [[noreturn]] void Fail(std::string_view reason) const {
    throw FormatException(fmt::format("Shader {}, line {}: {}", _source.name, _line, reason));
  }

  void TakeDirective(const std::string& directive, std::istringstream& words, size_t indent) {
    // Code was dealt with in Take, so what is indented here must name a stage. One blank isn't
    // enough and still makes a directive.
    if (indent >= 2) return TakeStage(directive, words);
    // Must happen before a pass or kernel is added: their vectors may move their elements then,
    // and _code would point into the old ones.
    _code = nullptr;
    if (directive == "shader") _source.name = Quoted(words);
    else if (directive == "keywords")
      for (std::string word; words >> word;) _source.keywords.push_back(word);
    else if (directive == "include") _source.includes.push_back(Quoted(words));
    else if (directive == "property") TakeProperty(words);
    else if (directive == "queue") TakeQueue(Word(words));
    else if (directive == "pipeline") _pipeline = Word(words);
    else if (directive == "pass") TakePass(words);
    else if (directive == "common") Begin(_source.common, 2);
    else if (directive == "kernel") Begin(_source.kernels.emplace_back(Word(words)).code, 2);
    else Fail(fmt::format("{} is no directive.", directive));
  }

  void TakeStage(const std::string& stage, std::istringstream& words) {
    if (_source.passes.empty()) Fail("A stage belongs to a pass.");
    ShaderSource::Pass& pass = _source.passes.back();
    std::string kind;
    words >> kind;
    if (stage == "vertex" && kind == "fullscreen") {
      pass.vertex = kFullscreenVertex;
      // Stages are read after their pass's line, so this also wins over a `cull=` given there.
      pass.state.cull = 0;  // the triangle shows its back on some devices
    } else if (stage == "vertex") Begin(pass.vertex = "", 4);
    else if (stage == "geometry") Begin(pass.geometry, 4);
    else if (stage == "fragment") Begin(pass.fragment, 4);
    else Fail(fmt::format("{} is no stage.", stage));
  }

  void Begin(std::string& code, size_t indent) {
    _code = &code;
    _codeIndent = indent;
    code += fmt::format("#line {}\n", _line + 1);
  }

  std::string Word(std::istringstream& words) const {
    std::string word;
    if (!(words >> word)) Fail("Something is missing.");
    return word;
  }
  float Number(std::string_view word) const {
    const auto number = Numbers::TryDouble(word);
    if (!number) Fail(fmt::format("{} is no number.", word));
    return static_cast<float>(*number);
  }
  GLenum Choose(std::span<const Choice> choices, std::string_view word) const {
    const auto found = std::ranges::find(choices, word, &Choice::name);
    if (found == choices.end()) Fail(fmt::format("{} is no choice here.", word));
    return found->value;
  }

  // Takes the rest of the line, so names may contain blanks. The quotes go first and then the
  // blanks at the end, such as those left before a remark that was cut off.
  static std::string Quoted(std::istringstream& words) {
    std::string name;
    std::getline(words >> std::ws, name);
    std::erase(name, '"');
    while (name.ends_with(' ')) name.pop_back();
    return name;
  }

  void TakeProperty(std::istringstream& words) {
    using Kind = ShaderSource::Property::Kind;
    static constexpr std::pair<std::string_view, Kind> kKinds[] = {
        {"float", Kind::Float},
        {"int", Kind::Int},
        {"color", Kind::Color},
        {"vector", Kind::Vector},
        {"texture", Kind::Texture}};
    const std::string name = Word(words), kind = Word(words);
    const auto* found = std::ranges::find(kKinds, kind, &std::pair<std::string_view, Kind>::first);
    if (found == std::end(kKinds)) Fail(fmt::format("{} is no kind of property.", kind));
    ShaderSource::Property property{found->second};
    for (std::string word; words >> word;) {
      if (property.kind == Kind::Texture) property.texture = word;
      else property.value.push_back(Number(word));
    }
    // Fills up with zeros or cuts off, so that each value is one row of four, as Pack expects:
    // `float 0.5` becomes 0.5, 0, 0, 0.
    property.value.resize(4);
    _source.properties[Shader::PropertyId(name)] = std::move(property);
  }

  void TakeQueue(const std::string& word) {
    static constexpr std::pair<std::string_view, int32_t> kQueues[] = {
        {"background", 1000}, {"opaque", 2000}, {"cutout", 2450}, {"transparent", 3000}, {"overlay", 4000}};
    const auto* found = std::ranges::find(kQueues, word, &std::pair<std::string_view, int32_t>::first);
    _source.queue = found == std::end(kQueues) ? static_cast<int32_t>(Number(word)) : found->second;
  }

  void TakePass(std::istringstream& words) {
    ShaderSource::Pass& pass = _source.passes.emplace_back();
    pass.name = Word(words);
    // Copied now, so a later `pipeline` line changes only the passes below it. Empty, before any
    // such line, means every pipeline.
    pass.pipeline = _pipeline;
    pass.vertex = kMeshVertex;
    for (std::string word; words >> word;) {
      const size_t equals = word.find('=');
      if (equals == word.npos) Fail(fmt::format("{} needs a value.", word));
      TakeState(pass, word.substr(0, equals), word.substr(equals + 1));
    }
  }

  void TakeState(ShaderSource::Pass& pass, std::string_view name, const std::string& value) {
    PassState& state = pass.state;
    if (name == "tag") pass.tag = value == "-" ? "" : value;
    else if (name == "only") pass.keyword = value;
    else if (name == "cull") state.cull = Choose(kCulls, value);
    else if (name == "depth-test") state.depthTest = Choose(kTests, value);
    else if (name == "depth-write") state.writesDepth = value != "off";
    else if (name == "color-write") state.writesColour = value != "off";
    else if (name == "blend") TakeBlend(state, value);
    else if (name == "state" && value == "material") LetMaterialsDecide(state);
    else if (name == "offset") {
      const size_t comma = value.find(',');
      state.offsetFactor = Number(value.substr(0, comma));
      state.offsetUnits = comma == value.npos ? 0 : Number(value.substr(comma + 1));
    } else Fail(fmt::format("A pass has no {}.", name));
  }

  void LetMaterialsDecide(PassState& state) {
    state.isMaterials = true;
    // Until a material says something else, the pass is opaque.
    using Property = ShaderSource::Property;
    // try_emplace keeps a property the shader has already declared, and TakeProperty overwrites
    // these if it declares one later. Either way the shader's own default wins. Factors 1 and 0
    // replace the target's colour with the source's.
    for (const auto& [name, value] :
         {std::pair("_SrcBlend", 1.f), {"_DstBlend", 0.f}, {"_ZWrite", 1.f}, {"_DoubleSided", 0.f}}) {
      _source.properties.try_emplace(Shader::PropertyId(name), Property{Property::Kind::Int, {value, 0, 0, 0}, {}});
    }
  }

  /// "off", the usual "alpha", "add" and "multiply", "max" for the larger value of both, or the two factors:
  /// "one,one-minus-source-alpha".
  void TakeBlend(PassState& state, const std::string& value) {
    if (value == "off") return;
    const std::string factors =
        value == "alpha"                   ? "source-alpha,one-minus-source-alpha"
        : value == "add" || value == "max" ? "one,one"
        : value == "multiply"              ? "target-color,zero"
                                           : value;
    const size_t comma = factors.find(',');
    if (comma == factors.npos) Fail(fmt::format("{} needs two factors.", value));
    state.blendSource = Choose(kFactors, factors.substr(0, comma));
    state.blendTarget = Choose(kFactors, factors.substr(comma + 1));
    // GL ignores the factors when it takes the larger value; "one,one" is there because Apply
    // blends only with a source factor set.
    if (value == "max") state.blendEquation = GL_MAX;
  }

  ShaderSource& _source;
  int _line = 0;
  std::string _pipeline;
  // Points into a string of _source and is null outside code, where blank lines have nowhere to
  // go.
  std::string* _code = nullptr;
  size_t _codeIndent = 0;
};

const ShaderSource* FindSource(std::string_view name) {
  const auto shader = Shader::Find(name);
  return shader ? &shader->Source() : nullptr;
}

}  // namespace

// Stands here because the header only declares ShaderProgram, and deleting the programs in
// _programs needs the whole type.
ShaderSource::~ShaderSource() = default;

std::unique_ptr<ShaderSource> ShaderSource::Parse(std::string_view text) {
  constexpr size_t kLongest = 1 << 20;
  if (text.size() > kLongest) throw FormatException("The shader is too long.");
  auto source = std::make_unique<ShaderSource>();
  Parser parser(*source);
  // With `<=`, a text that ends in a line break yields one last empty line, which does no harm;
  // `begin` then passes the size and the loop ends.
  for (size_t begin = 0; begin <= text.size();) {
    const size_t end = std::min(text.find('\n', begin), text.size());
    parser.Take(text.substr(begin, end - begin));
    begin = end + 1;
  }
  if (source->passes.empty() && source->kernels.empty() && source->common.empty())
    throw FormatException("The shader has no pass.");
  return source;
}

bool ShaderSource::Pass::IsPossible() const { return geometry.empty() || GpuInfo::Get().hasGeometryStages; }
bool ShaderSource::Pass::IsWanted() const {
  return (pipeline.empty() || Graphics::PipelineName() == pipeline) &&
         (keyword.empty() || Graphics::IsKeywordEnabled(keyword));
}

const ShaderSource::Property* ShaderSource::FindProperty(int32_t id) const {
  const auto found = properties.find(id);
  return found == properties.end() ? nullptr : &found->second;
}

// The order matters: the header asks for INSTANCED and TOP_LEFT, so the defines stand before it,
// and the shader's own common text comes last so that it can use what the includes define.
ShaderCode ShaderSource::CodeOf(std::string_view variant, const Finder& find) const {
  std::string engine = IsTopLeft() ? "#define TOP_LEFT 1\n" : "";
  std::istringstream words{std::string(variant)};
  for (std::string word; words >> word;) engine += fmt::format("#define {} 1\n", word);
  engine += kHeader;
  ShaderCode code{.common = {{"", std::move(engine)}}};
  // Goes one level deep: the includes of an included shader aren't followed. One that `find`
  // doesn't know is left out without a word.
  for (const std::string& include : includes) {
    if (const ShaderSource* included = find(include)) code.common.push_back({included->name, included->common});
  }
  code.common.push_back({name, common});
  return code;
}
ShaderCode ShaderSource::PassCode(size_t pass, std::string_view variant, const Finder& find) const {
  ShaderCode code = CodeOf(variant, find);
  // The names are bound by position, so they must follow the order of the fields in Pass.
  const auto& [itsName, tag, itsPipeline, keyword, state, vertex, geometry, fragment] = passes[pass];
  code.stages = {{GL_VERTEX_SHADER, vertex}, {GL_FRAGMENT_SHADER, fragment}};
  if (!geometry.empty()) code.stages.push_back({GL_GEOMETRY_SHADER, geometry});
  return code;
}
ShaderCode ShaderSource::KernelCode(size_t kernel, const Finder& find) const {
  ShaderCode code = CodeOf({}, find);
  code.stages = {{GL_COMPUTE_SHADER, kernels[kernel].code}};
  return code;
}

std::vector<ShaderMistake> ShaderSource::MistakesOnTablets(const Finder& find) const {
  std::set<ShaderMistake> mistakes;
  auto check = [&](const ShaderCode& code) {
    for (ShaderMistake& mistake : code.MistakesOnTablets()) mistakes.insert(std::move(mistake));
  };
  // Tries each keyword alone, not their combinations: with INSTANCED and TINTED a pass is checked
  // three times. The set merges mistakes that several checks find.
  std::vector<std::string> variants{""};
  variants.insert(variants.end(), keywords.begin(), keywords.end());
  for (size_t pass = 0; pass < passes.size(); ++pass) {
    for (const std::string& variant : variants) check(PassCode(pass, variant, find));
  }
  for (size_t kernel = 0; kernel < kernels.size(); ++kernel) check(KernelCode(kernel, find));
  return {mistakes.begin(), mistakes.end()};
}

ShaderProgram* ShaderSource::VariantOf(size_t pass, const std::vector<Text>& materialKeywords) const {
  std::string variant;
  // Walks the shader's own keywords, so their order fixes the key and foreign ones are ignored.
  // With INSTANCED and TINTED declared, a material's TINTED and a global INSTANCED give "
  // INSTANCED TINTED", whichever was switched on first. The leading blank separates the variant
  // from the pass's name below.
  for (const std::string& keyword : keywords) {
    const auto isIt = [&](const Text& enabled) { return enabled == keyword; };
    if (std::ranges::any_of(materialKeywords, isIt) || std::ranges::any_of(GlobalKeywords(), isIt)) {
      variant += " " + keyword;
    }
  }
  if (!passes[pass].IsPossible()) variant.clear();  // so that it is told once, and not for each set of keywords
  // The entry exists, with null, before anything is compiled. If that throws, the null stays, and
  // later calls return it without compiling or reporting again.
  const auto [entry, isNew] = _programs.try_emplace({pass, variant});
  if (!isNew) return entry->second.get();
  try {
    entry->second = std::make_unique<ShaderProgram>(
        fmt::format("{} {}{}", name, passes[pass].name, variant), PassCode(pass, variant, &FindSource));
  } catch (const Exception& error) {
    Console::Error(error.Message());
  }
  return entry->second.get();
}

// Passes with a tag, or for another pipeline or a keyword that is off, are left to be compiled at
// their first use.
void ShaderSource::Prepare(const std::vector<Text>& materialKeywords) const {
  for (size_t i = 0; i < passes.size(); ++i) {
    const Pass& pass = passes[i];
    // What draws an impossible one nevertheless hears why not.
    if (pass.tag.empty() && pass.IsWanted() && pass.IsPossible()) VariantOf(i, materialKeywords);
  }
}

// Works as VariantOf does, but kernels have no keywords, so the variant in the key is empty.
ShaderProgram* ShaderSource::KernelAt(size_t kernel) const {
  const auto [entry, isNew] = _programs.try_emplace({kernel, std::string()});
  if (!isNew) return entry->second.get();
  try {
    entry->second = std::make_unique<ShaderProgram>(
        fmt::format("{} {}", name, kernels[kernel].name), KernelCode(kernel, &FindSource));
  } catch (const Exception& error) {
    Console::Error(error.Message());
  }
  return entry->second.get();
}

// Callers change the list through the reference, and VariantOf reads it anew at each call. It is
// never destroyed, so it can still be used while other statics go at exit.
std::vector<Text>& GlobalKeywords() {
  static auto& keywords = *new std::vector<Text>();
  return keywords;
}

}  // namespace Engine::Gpu
