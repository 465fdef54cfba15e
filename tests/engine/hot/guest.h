#pragma once

#include <filesystem>

#include "engine/hot/domain.h"
#include "support/csharp.h"

/// The compiler's option for a reference assembly of this build.
inline std::string ReferenceTo(std::string_view name) {
  return "-r:" + (std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / name).string();
}

/// A library that may use the engine, and the marked types of this folder's headers.
inline std::string CompileGuest(std::string_view source) {
  return CompileSource(source, "-target:library " + ReferenceTo("Fixtures.Reference.dll"));
}

/// A domain with one assembly, whose static methods are called by name.
///
///     Guest guest(CompileGuest("class Sums { static int Twice(int n) => 2 * n; }"));
///     guest.Call("Sums", "Twice", {4}).As<int>();
struct Guest : Engine::Hot::Domain {
  explicit Guest(std::string_view assembly, bool allowsAllDelegates = true)
      : Domain(
            {.allowsAllDelegates = allowsAllDelegates, .output = [this](std::string_view text) { printed += text; }}) {
    Load(assembly);
  }
  ~Guest() { Dispose(); }

  Engine::Value Call(std::string_view type, std::string_view method, std::vector<Engine::Value> arguments = {}) {
    const Engine::TypeInfo* owner = GetType(type);
    const Engine::MethodInfo* found = owner ? owner->FindMethod(method, arguments.size()) : nullptr;
    if (!found) throw Engine::MissingMemberException(fmt::format("The guest has no {}.{}.", type, method));
    return Invoke(*found, {}, std::move(arguments));
  }

  std::string printed;  ///< What it wrote to its console.
};
