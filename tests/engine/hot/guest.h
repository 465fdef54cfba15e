#pragma once

#include "engine/hot/domain.h"
#include "support/csharp.h"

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
