#pragma once

#include <atomic>
#include <memory>

#include "engine/core/value.h"

/// How services find their implementations. Every service is a static facade (`Log`, `Save`, `Cast`, ...) that belongs
/// to a named module; on first use it runs the bootstrapper registered under that name, which installs the
/// implementation with the facade's `SetInstance`.
///
///     Bootstrapper::AddBootstrapper("Cast", std::make_shared<Impl::Cast::Bootstrapper>());
///     Cast::Get("shop");     // runs it
namespace Pivra {

class IBootstrapper {
  REFLECT()
 public:
  virtual ~IBootstrapper() = default;
  virtual void Execute() = 0;
};

class Bootstrapper {
  REFLECT(ExcludeFromDoc)
 public:
  static constexpr int32_t INITIALIZE_EXECUTION_ORDER = -2021;

  /// Registers the bootstrapper of a module, and replaces an earlier one. It isn't run yet.
  static void AddBootstrapper(Engine::Text moduleName, std::shared_ptr<IBootstrapper> bootStrapper);
  HIDDEN static bool Has(const Engine::Text& moduleName);
  /// Whether the module's bootstrapper ran without an error. Errors and missing ones stand on the console.
  HIDDEN static bool Execute(const Engine::Text& moduleName);
};

class InitUtil {
  REFLECT(ExcludeFromDoc)
 public:
  /// Runs the module's bootstrapper unless it is initialised. Gives whether it is now.
  HIDDEN static bool CheckInit(std::atomic<bool>& initialized, const Engine::Text& moduleName);
  static void CheckNull(const Engine::Value& o, const Engine::Text& moduleName, const Engine::Text& fieldName);
};

}  // namespace Pivra
