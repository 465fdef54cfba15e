/*
 * Looks up shaders and compute shaders by name and keeps those found in a library for each of the
 * two kinds. Texts handed to Provide wait in a list until the next Shader::Find parses them;
 * others come from open archives through the decoders registered here, which use the same Parse.
 * Property names get their numbers from a separate table behind a mutex.
 */
#include "engine/gpu/shader.h"

#include <unordered_map>

#include <fmt/format.h>

#include "engine/content/asset_archive.h"
#include "engine/core/console.h"
#include "engine/gpu/compute_shader.h"
#include "engine/gpu/shader_source.h"

namespace Engine {
namespace {

/// All shaders by the name that their files give them. Files are looked through when a name isn't known yet, and again
/// when more archives are open by then. A closed bundle's shaders stay known until an open one has others of their names,
/// as the next game may.
template <class T>
class Library {
 public:
  /// Adds one of the program's own.
  void Add(std::string_view text) {
    // The entry keeps only a view of the text, for parsing it again later, so the characters must
    // outlive the library.
    const auto shader = T::Parse(text);
    _known[shader->Source().name] = {.shader = shader, .text = text};
  }

  // Answers from the known entry if that is alive and current, else loads the files with this
  // ending from all open archives and looks once more. Null is returned only after such a search.
  std::shared_ptr<T> Find(std::string_view name, std::string_view ending) {
    const auto archives = AssetArchives::All();
    const auto known = _known.find(std::string(name));
    if (known != _known.end() && known->second.IsOwn() && known->second.shader->IsDestroyed()) {
      known->second.shader = T::Parse(known->second.text);  // a game may destroy the one that all share
    }
    if (known != _known.end() && !known->second.shader->IsDestroyed() && IsCurrent(known->second, archives)) {
      return known->second.shader;
    }
    // Remembers which archives this search covers, so IsCurrent can spare a repeat while the same
    // ones are open.
    _searched.assign(archives.begin(), archives.end());
    for (const AssetArchivePtr& archive : archives) {
      for (const Text& file : archive->Files()) {
        if (!AssetFormat::HasEnding(file, ending)) continue;
        const Value loaded = AssetLoad(archive, file, TypeOf<T>()).Load(file, TypeOf<T>(), name);
        // Stored under the name in the shader's own source, and a later archive's shader replaces
        // an earlier one's of that name.
        if (auto shader = loaded.As<std::shared_ptr<T>>()) _known[shader->Source().name] = {shader, archive, {}};
      }
    }
    // Looked up anew because the insertions may have invalidated the first iterator. A closed
    // archive's shader is still accepted here if nothing replaced it.
    const auto found = _known.find(std::string(name));
    if (found != _known.end() && !found->second.shader->IsDestroyed()) return found->second.shader;
    Console::Error(fmt::format("There is no shader {}.", name));
    return nullptr;
  }

 private:
  struct Entry {
    std::shared_ptr<T> shader;
    std::weak_ptr<AssetArchive> archive;
    std::string_view text;  // of the program's own ones
    bool IsOwn() const { return !text.empty(); }
  };

  /// Whether no archive can have a newer one.
  bool IsCurrent(const Entry& entry, const std::vector<AssetArchivePtr>& archives) const {
    if (entry.IsOwn() || std::ranges::find(archives, entry.archive.lock()) != archives.end()) return true;
    // The same archives in the same order as at the last search mean that another search would
    // find nothing newer.
    return std::ranges::equal(
        archives, _searched, [](const auto& open, const auto& searched) { return open == searched.lock(); });
  }

  std::unordered_map<std::string, Entry> _known;
  std::vector<std::weak_ptr<AssetArchive>> _searched;
};

// The two containers mirror each other: the id stored for a name is its index in `all`. Entries
// are never removed, so ids stay valid.
struct Names {
  std::mutex mutex;
  std::unordered_map<std::string, int32_t> ids;
  std::vector<Text> all;
};
Names& TheNames() {
  static Names& names = *new Names();
  return names;
}

template <class T>
AssetFormat::Decoded DecodeAs(const AssetFormat::File& file) {
  std::shared_ptr<T> shader = T::Parse(ViewOf(file.content));
  return {.finish = [shader](const IAssetSource&) -> Value { return shader; }};
}

const AssetFormat::Adder shaders({.type = &TypeOf<Shader>(), .endings = {".shader"}, .decode = &DecodeAs<Shader>});
const AssetFormat::Adder computeShaders(
    {.type = &TypeOf<ComputeShader>(), .endings = {".compute"}, .decode = &DecodeAs<ComputeShader>});

}  // namespace

Shader::Shader(std::unique_ptr<Gpu::ShaderSource> source) : _source(std::move(source)) { SetName(_source->name); }
Shader::~Shader() = default;

std::shared_ptr<Shader> Shader::Parse(std::string_view text) {
  return std::shared_ptr<Shader>(new Shader(Gpu::ShaderSource::Parse(text)));
}

namespace {
std::vector<std::string_view>& Provided() {
  static auto& provided = *new std::vector<std::string_view>();
  return provided;
}
}  // namespace

void Shader::Provide(std::string_view text) { Provided().push_back(text); }

std::shared_ptr<Shader> Shader::Find(std::string_view name) {
  static auto& library = *new Library<Shader>();
  // The exchange empties the list, so each text is parsed once, at the first Find after it was
  // provided.
  for (std::string_view text : std::exchange(Provided(), {})) library.Add(text);
  return library.Find(name, ".shader");
}

// Asks for the first pass with no keywords; other variants aren't tried.
bool Shader::IsSupported() const { return !_source->passes.empty() && _source->VariantOf(0, {}) != nullptr; }
int32_t Shader::PassCount() const { return static_cast<int32_t>(_source->passes.size()); }
int32_t Shader::FindPass(std::string_view name) const {
  const auto& passes = _source->passes;
  const auto found = std::ranges::find(passes, name, &Gpu::ShaderSource::Pass::name);
  return found == passes.end() ? -1 : static_cast<int32_t>(found - passes.begin());
}

// Tags are the outer loop, so their order decides: tags A, B with wanted passes tagged B, A give
// 1, 0. Indices count within Drawn().passes.
std::vector<int32_t> Shader::PassesWithTags(std::span<const Text> tags) const {
  std::vector<int32_t> found;
  const auto& passes = _source->Drawn().passes;
  for (const Text& tag : tags) {
    const std::string_view wanted = tag == "SRPDefaultUnlit" ? std::string_view() : std::string_view(tag);
    for (size_t i = 0; i < passes.size(); ++i) {
      const Gpu::ShaderSource::Pass& pass = passes[i];
      if (pass.tag != wanted && pass.tag != std::string_view(tag)) continue;
      if (pass.IsWanted()) found.push_back(static_cast<int32_t>(i));
    }
  }
  return found;
}

int32_t Shader::PropertyId(std::string_view name) {
  Names& names = TheNames();
  std::lock_guard lock(names.mutex);
  // The next id is the present count, so the first three names get 0, 1 and 2. Both insertions
  // need the same lock, or two threads could take one number.
  const auto [entry, isNew] = names.ids.try_emplace(std::string(name), static_cast<int32_t>(names.all.size()));
  if (isNew) names.all.emplace_back(name);
  return entry->second;
}
Text Shader::PropertyName(int32_t id) {
  Names& names = TheNames();
  std::lock_guard lock(names.mutex);
  if (id < 0 || static_cast<size_t>(id) >= names.all.size()) throw ArgumentOutOfRangeException("id");
  // Copied while the lock is held, since a new name may move the vector's elements.
  return names.all[static_cast<size_t>(id)];
}

ComputeShader::ComputeShader(std::unique_ptr<Gpu::ShaderSource> source)
    : _source(std::move(source)), _properties(std::make_unique<Gpu::PropertyBlock>()) {
  SetName(_source->name);
}
ComputeShader::~ComputeShader() = default;

std::shared_ptr<ComputeShader> ComputeShader::Parse(std::string_view text) {
  return std::shared_ptr<ComputeShader>(new ComputeShader(Gpu::ShaderSource::Parse(text)));
}
std::shared_ptr<ComputeShader> ComputeShader::Find(std::string_view name) {
  static auto& library = *new Library<ComputeShader>();
  return library.Find(name, ".compute");
}
bool ComputeShader::HasKernel(std::string_view name) const {
  return std::ranges::find(_source->kernels, name, &Gpu::ShaderSource::Kernel::name) != _source->kernels.end();
}
int32_t ComputeShader::FindKernel(std::string_view name) const {
  // Unlike Shader::FindPass this throws for an unknown name, so the subtraction below never sees
  // the end iterator.
  if (!HasKernel(name)) throw ArgumentException(fmt::format("{} has no kernel {}.", Name(), name), "name");
  const auto& kernels = _source->kernels;
  return static_cast<int32_t>(std::ranges::find(kernels, name, &Gpu::ShaderSource::Kernel::name) - kernels.begin());
}

}  // namespace Engine
