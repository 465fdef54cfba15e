#pragma once

#include <fmt/format.h>

#include "engine/hot/errors.h"
#include "engine/hot/translator/graph.h"

namespace Engine::Hot::Translation {

/// Ends the translation of code that isn't safe. `Translate` adds where it stands.
template <class... A>
[[noreturn]] void Refuse(fmt::format_string<A...> reason, A&&... arguments) {
  throw InvalidProgramException(fmt::format(reason, std::forward<A>(arguments)...));
}

/// A method's code with what can be said of it without types: all instances of a generic method share one.
class Outline {
 public:
  /// One of the blocks of a clause.
  struct Zone {
    enum class Kind : uint8_t { Protected, Filter, Catch, Finally } kind;
    uint32_t clause;
    uint32_t begin, end;
    uint32_t outer = kNone;

    bool Contains(uint32_t index) const { return index >= begin && index < end; }
  };

  struct Mark {
    uint32_t zone = kNone;  ///< The innermost.
    bool isLabel = false;   ///< Control may get here otherwise than from the instruction before, or changes its zone.
    bool isLoopHead = false;
    bool isInLoop = false;
    bool isCold = false;  ///< It leads straight to a `throw`.
  };

  struct Usage {
    bool isWritten = false;
    bool isAddressed = false;
  };

  explicit Outline(Cil::Body code);

  /// The zones that control leaves on its way from one instruction to another, innermost first. Refuses a way that enters
  /// any but a protected one at its start.
  std::vector<const Zone*> Left(uint32_t from, uint32_t to) const;
  /// The innermost clause that protects a zone's code, or `kNone`.
  uint32_t Protector(uint32_t zone) const;

  const Cil::Body body;
  std::vector<Mark> marks;  ///< By instruction.
  std::vector<Zone> zones;
  std::vector<Usage> arguments, locals;  ///< No longer than the code needs them.
  bool returns = false;
  bool hasLoop = false;

 private:
  void MarkZones();
  void MarkBranches();
  void NoteUsage(const Cil::Instruction& instruction);
};

}  // namespace Engine::Hot::Translation
