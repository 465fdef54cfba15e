/*
 * Passes the engine's callbacks on components and data assets to the hot classes behind them. A
 * component's callbacks look for a hot method of the same name through `Call`, which reports
 * whether there was one. Those that run every step, and `OnGui`, fall back to the base class when
 * there was none. `OnDisable` and `OnDestroy` go through `CallLate`, which marks the instance
 * while the hot method of a destroyed component runs.
 */
#pragma once

#include "engine/content/data_asset.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/scene/component.h"

namespace Engine::Hot {

/// A component whose class is hot code. What that doesn't override is as in any other component, and so is all of it once
/// the domain has gone.
class ComponentAdaptor final : public Adaptor, public Component {
 protected:
  void OnCreate() override { Call("OnCreate"); }
  void OnEnable() override { Call("OnEnable"); }
  void OnStart() override { Call("OnStart"); }
  void OnFixedUpdate() override {
    if (!Call("OnFixedUpdate")) Component::OnFixedUpdate();
  }
  void OnUpdate() override {
    if (!Call("OnUpdate")) Component::OnUpdate();
  }
  void OnLateUpdate() override {
    if (!Call("OnLateUpdate")) Component::OnLateUpdate();
  }
  void OnGui() override {
    if (!Call("OnGui")) Component::OnGui();
  }
  void OnParentChange() override { Call("OnParentChange"); }
  void OnPause(bool paused) override { Call("OnPause", paused); }
  void OnQuit() override { Call("OnQuit"); }
  void OnDisable() override { CallLate("OnDisable"); }
  void OnDestroy() override { CallLate("OnDestroy"); }
  int32_t ExecutionOrder() const override { return IsAlive() ? Ask<int32_t>("ExecutionOrder") : 0; }

 private:
  /// False when the hot class has no such method.
  template <class... A>
  bool Call(std::string_view name, const A&... arguments) const {
    // Gives false as well once `IsAlive` does, so callers with a fallback take it.
    return IsAlive() && Override<A...>(*this, name)(arguments...);
  }
  // `Restore` puts the flag back even when the hot method throws, and to its former value, so a
  // nested late call doesn't clear it for the outer one. It is declared after `held`, and so
  // writes the flag before `held` lets go of the instance.
  void CallLate(std::string_view name) const {
    const Value held = InterpretedInstance();
    bool& isInLastCallback = static_cast<Instance*>(held.Instance())->isInLastCallback;
    struct Restore {
      ~Restore() { place = before; }
      bool& place;
      const bool before;
    } restore{isInLastCallback, isInLastCallback};
    isInLastCallback |= IsDestroyed();
    Call(name);
  }
  template <class... A>
  struct Override : Forward {
    Override(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}
    bool operator()(const A&... arguments) const {
      // The leading null keeps the array from being empty when a callback has no arguments.
      static const Storage* const types[] = {nullptr, &StorageOf<A>()...};
      std::array<Value, sizeof...(A)> values{Value(arguments)...};
      return CallBound(types, values).has_value();
    }
  };
};

class DataAssetAdaptor final : public Adaptor, public DataAsset {
 public:
  void OnLoad() override { Ask("OnLoad"); }
};

}  // namespace Engine::Hot
