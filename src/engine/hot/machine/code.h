#pragma once

#include <map>
#include <memory>

#include "engine/hot/machine/cpu.h"
#include "engine/hot/translator/routine.h"

namespace Engine::Hot {

/// A method as the machine runs it.
struct Code {
  /// Where an instruction begins, and what it was made of.
  struct Mark {
    uint32_t offset, step, site;
  };
  /// A handler of exceptions, with the instructions for its steps.
  struct Guard : Handler {
    Threaded::Pc block, test;
  };
  /// An instruction that puts the arguments right and then enters `method`.
  struct Thunk {
    Threaded::Entry handler;
    Method* method;
  };

  Method* method;
  uint32_t frameSize;
  std::vector<std::byte> instructions;
  std::vector<Mark> marks;
  std::vector<Guard> guards;
  std::vector<Site> sites;
  std::vector<Variable> variables;
  std::vector<std::string> gaps;
  Thunk onBox, withoutTarget, onFirstArgument, onList;

  /// Kept while static constructors are still to run, to assemble it again without the steps that look after them.
  std::shared_ptr<const Routine> routine;
  uint32_t revision = 0;

  const Mark& MarkAt(Threaded::Pc pc) const;
};

/// All code of a domain.
class Codes {
 public:
  explicit Codes(Runtime&) {}

  Code& Add(Code code);  ///< It becomes its method's; what that had before stays for the frames that are in it.
  Code* At(Threaded::Pc pc) const;  ///< The code around a `Position`. Null where C++ calls hot code.

  /// Numbers them at first use.
  uint32_t SelectorOf(Method& method) { return Numbered(method.selector, _methods); }
  uint32_t SelectorOf(Class& type) { return Numbered(type.selector, _classes); }

  /// Notes an answer in one of a class's tables by selector. Those grow with classes times selectors, so all together
  /// have a limit, beyond which the answer is worked out every time.
  template <class T>
  void Remember(std::vector<T>& table, uint32_t selector, T answer) {
    if (selector >= table.size()) {
      const size_t growth = (selector + 1 - table.size()) * sizeof(T);
      if (growth > _roomForTables) return;
      _roomForTables -= growth;
      table.resize(selector + 1);
    }
    table[selector] = answer;
  }

 private:
  static uint32_t Numbered(uint32_t& selector, uint32_t& count) {
    if (selector == kNoSelector) selector = count++;
    return selector;
  }

  std::map<Threaded::Pc, std::unique_ptr<Code>> _byEnd;
  uint32_t _methods = 0;
  uint32_t _classes = 0;
  size_t _roomForTables = size_t{64} << 20;
};

}  // namespace Engine::Hot
