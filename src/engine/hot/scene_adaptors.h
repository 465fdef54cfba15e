#pragma once

#include "engine/content/data_asset.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/scene/component.h"

namespace Engine::Hot {

/// A component whose class is hot code, derived from `Base`. Callbacks that the hot class doesn't override do what
/// those of any component do. When the domain has been disposed, that holds for all of them.
template <class Base = Component>
class ComponentAdaptor : public Adaptor, public Base {
 protected:
  void OnCreate() override {
    if (!Call("OnCreate")) Base::OnCreate();
  }
  void OnEnable() override {
    if (!Call("OnEnable")) Base::OnEnable();
  }
  void OnStart() override {
    if (!Call("OnStart")) Base::OnStart();
  }
  void OnFixedUpdate() override {
    if (!Call("OnFixedUpdate")) Base::OnFixedUpdate();
  }
  void OnUpdate() override {
    if (!Call("OnUpdate")) Base::OnUpdate();
  }
  void OnLateUpdate() override {
    if (!Call("OnLateUpdate")) Base::OnLateUpdate();
  }
  void OnGui() override {
    if (!Call("OnGui")) Base::OnGui();
  }
  void OnParentChange() override {
    if (!Call("OnParentChange")) Base::OnParentChange();
  }
  void OnPause(bool paused) override {
    if (!Call("OnPause", paused)) Base::OnPause(paused);
  }
  void OnQuit() override {
    if (!Call("OnQuit")) Base::OnQuit();
  }
  void OnDisable() override {
    if (!CallLate("OnDisable")) Base::OnDisable();
  }
  void OnDestroy() override {
    if (!CallLate("OnDestroy")) Base::OnDestroy();
  }
  int32_t ExecutionOrder() const override { return IsAlive() ? Ask<int32_t>("ExecutionOrder") : 0; }

  /// False when the hot class has no such method.
  template <class... A>
  bool Call(std::string_view name, const A&... arguments) const {
    return IsAlive() && Override<A...>(*this, name)(arguments...);
  }

 private:
  bool CallLate(std::string_view name) const {
    const Value held = InterpretedInstance();
    bool& isInLastCallback = static_cast<Instance*>(held.Instance())->isInLastCallback;
    struct Restore {
      ~Restore() { place = before; }
      bool& place;
      const bool before;
    } restore{isInLastCallback, isInLastCallback};
    isInLastCallback |= this->IsDestroyed();
    return Call(name);
  }
  template <class... A>
  struct Override : Forward {
    Override(const Adaptor& owner, std::string_view name) : Forward(owner, name) {}
    bool operator()(const A&... arguments) const {
      static const Storage* const types[] = {nullptr, &StorageOf<A>()...};
      std::array<Value, sizeof...(A)> values{Value(arguments)...};
      return CallBound(types, values).has_value();
    }
  };
};

/// The same for a data asset.
template <class Base = DataAsset>
class DataAssetAdaptor : public Adaptor, public Base {
 public:
  void OnLoad() override { Ask("OnLoad"); }
};

/// A wait whose class is hot code.
class CustomWaitAdaptor : public Adaptor, public CustomWait {
 public:
  bool KeepWaiting() const override { return IsAlive() && Ask<bool>("get_KeepWaiting"); }
};

/// Has every domain know an adaptor from its beginning. Libraries keep one of these for each class of theirs that hot code
/// may derive from:
///
///     const Hot::CommonAdaptor greeter(Hot::AdaptorKind::Of<GreeterAdaptor, Greeter>());
struct CommonAdaptor {
  explicit CommonAdaptor(AdaptorKind kind) { All().push_back(std::move(kind)); }
  static std::vector<AdaptorKind>& All();
};

}  // namespace Engine::Hot
