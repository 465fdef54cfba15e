#pragma once

#include "engine/scene/layered.h"
#include "host/services/bootstrapper.h"

namespace Pivra {

/// An instance that games may replace, even by none.
template <class I>
using Replaceable = Engine::Layered<std::shared_ptr<I>>;

/// What stands behind a facade: its installed instances, and whether its module has been initialised. A facade keeps
/// one in its source file and never fails for want of a service: an operation that finds no instance gives its empty
/// result.
///
///     struct TempDataModule : Module {
///       TempDataModule() : Module("TempData") {}
///       Replaceable<TempData::ITempDataProvider> provider;
///       void CheckFields() const override { CheckNull(provider, "_provider"); }
///     };
///
///     void TempData::SetInstance(std::shared_ptr<ITempDataProvider> provider) {
///       Install(&TempDataModule::provider, std::move(provider));
///     }
///     bool TempData::Has(const Text& key) {
///       auto provider = Use(&TempDataModule::provider);
///       return provider && provider->Has(key);
///     }
class Module {
 public:
  enum class FirstUse { Checks, ChecksNothing };

  explicit Module(Engine::Text name, FirstUse firstUse = FirstUse::Checks)
      : _name(std::move(name)), _firstUse(firstUse) {}
  virtual ~Module() = default;

  /// Every operation begins with this, and goes on when it is true. While the module's own bootstrapper runs it is, and
  /// nothing is reported: what that calls works with the instances installed so far. Other threads wait for its end,
  /// so a bootstrapper may wait for a thread that uses other services, but not for one that uses its own.
  bool CheckInit();
  /// Every `SetInstance` begins with this: it counts as a use.
  void Touch();

 protected:
  /// Reports what the bootstrapper should have installed and didn't.
  virtual void CheckFields() const = 0;
  template <class T>
  void CheckNull(const Replaceable<T>& instance, const char* label) const {
    if (!instance.Get()) InitUtil::CheckNull(nullptr, _name, label);
  }

 private:
  class Turn;
  /// A thread, and the module whose start it waits for.
  struct Starter {
    const Module* awaited;
  };

  bool Start() {
    const Engine::HotCode::HostWork work;  // the first to use a service may be a game
    return InitUtil::CheckInit(_initialized, _name);
  }

  Engine::Text _name;
  FirstUse _firstUse;
  std::atomic<bool> _initialized{false};
  bool _touched = false;
  const Starter* _starter = nullptr;  // while its bootstrapper runs
};

/// The one `M`, made at its first use and kept to the end.
template <class M>
M& ModuleOf() {
  static M& module = *new M();
  return module;
}
/// For operations that work with or without the module's bootstrapper, and still count as a use.
template <class M>
M& Touched() {
  M& module = ModuleOf<M>();
  module.Touch();
  return module;
}
/// The instance that an operation forwards to, or null.
template <class M, class I>
std::shared_ptr<I> Use(Replaceable<I> M::* instance) {
  M& module = ModuleOf<M>();
  return module.CheckInit() ? (module.*instance).Get() : nullptr;
}
template <class M, class I>
void Install(Replaceable<I> M::* field, std::type_identity_t<std::shared_ptr<I>> instance) {
  (Touched<M>().*field).Set(std::move(instance));
}

}  // namespace Pivra
