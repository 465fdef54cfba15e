#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/core/value.h"
#include "engine/hot/options.h"

namespace Engine::Hot {

class Runtime;

/// One assembly of hot code with all that belongs to it: its classes, its statics, its heap.
///
///     Domain domain;
///     domain.Load(ViewOf(bytes));
///     return domain.RunMain({});
class Domain {
 public:
  explicit Domain(Options options = {});
  Domain(const Domain&) = delete;
  ~Domain();  ///< Disposes.

  /// One assembly a domain. `BadImageFormatException` says what is wrong with the bytes. Runs no hot code.
  void Load(std::string_view assembly);
  /// Why methods of the assembly won't run, a line each. Generic ones show their faults only when they are used.
  std::vector<Text> Check();
  /// Runs the assembly's `Main` and gives its exit code.
  int RunMain(std::span<const Text> arguments);

  /// From any thread, and from hot code's own calls: code that is running ends at its next loop or call.
  void Dispose();
  bool IsDisposed() const;

  Runtime& Inside() const { return *_runtime; }  ///< For tests and measurements.

 private:
  std::shared_ptr<Runtime> _runtime;
};

}  // namespace Engine::Hot
