/*
 * Reads the companion image of each assembly that has one, on first use, and answers lookups by
 * walking that list. The assembly's own type names, kept beside each image, separate classes that
 * stand alone from those that extend a host type.
 */
#include "engine/hot/border/host/companions.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/types.h"

namespace Engine::Hot {
namespace {

struct Companion {
  explicit Companion(const Assembly& from) : assembly(from) {
    for (const TypeInfo* type : assembly.types) hosts.insert(type->fullName);
    // Needs the names above already in place, since the callback looks them up.
    image = Cil::Image::Read(assembly.companions(), [this](std::string_view name) { return hosts.contains(name); });
  }

  const Assembly& assembly;
  std::unordered_set<std::string_view> hosts;  ///< The image declares them only for the compiler.
  std::shared_ptr<const Cil::Image> image;
};

/// Read once for all domains.
const std::vector<Companion>& All() {
  static const auto& all = *[] {
    auto* found = new std::vector<Companion>;
    // Room for every assembly means no reallocation, so the `this` that each constructor captured
    // stays the element's address.
    found->reserve(Types::Assemblies().size());
    for (const Assembly* assembly : Types::Assemblies()) {
      if (assembly->companions) found->emplace_back(*assembly);
    }
    return found;
  }();
  return all;
}

}  // namespace

const Cil::TypeDef* Companions::Find(std::string_view fullName) {
  for (const Companion& companion : All()) {
    const Cil::TypeDef* found = companion.image->Find(fullName);
    // A host's name here is only its partial declaration, which PartOf returns instead.
    if (found && !companion.hosts.contains(fullName)) return found;
  }
  return nullptr;
}

const Cil::TypeDef* Companions::PartOf(const TypeInfo& type) {
  const auto found = std::ranges::find(All(), type.assembly, [](const Companion& each) { return &each.assembly; });
  return found == All().end() ? nullptr : found->image->Find(type.fullName);
}

bool Companions::Define(const Cil::TypeDef& type) {
  return std::ranges::any_of(All(), [&](const Companion& companion) {
    const auto types = companion.image->Types();
    // std::less orders even pointers into unrelated arrays, where a bare < promises nothing. With
    // three types, data() + 2 is inside and data() + 3 is not.
    return std::less_equal()(types.data(), &type) && std::less()(&type, types.data() + types.size());
  });
}

const Cil::Image* Companions::ImageOf(const Cil::MethodDef& method) {
  const auto found = std::ranges::find_if(All(), [&](const Companion& each) { return each.image->HasCodeOf(method); });
  return found == All().end() ? nullptr : found->image.get();
}

}  // namespace Engine::Hot
