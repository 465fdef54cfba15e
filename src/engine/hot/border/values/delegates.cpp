/*
 * Carries delegates across the border in both directions. A hot delegate goes out as a
 * `HotFunction`, which enters the domain for a call and converts arguments and result there. A
 * host's delegate comes in as a new hot delegate whose target is a proxy that holds the original.
 * Both directions first look for a delegate that is only coming home and unwrap it, and both take
 * combined delegates apart where the parts need separate treatment. Which signatures may go out is
 * kept per domain in `Registered`.
 */
#include "engine/hot/border/crossing.h"

/// Delegates both ways. Each side's delegate comes back as what it was, and equal ones stay equal.
namespace Engine::Hot {
namespace {

/// By their names, which are alike on both sides, and for all the ways in which C++ can take the same parameters.
struct Registered {
  explicit Registered(Runtime& runtime) : allowsAll(runtime.options.allowsAllDelegates) {}
  std::unordered_map<std::string_view, const TypeInfo*> types{{"System.Action", &TypeOf<Action<>>()}};
  bool allowsAll;
};

/// What the host's delegate calls. It compares without the domain, which may be locked by another thread, or gone.
class HotFunction final : public AnyFunction::Target {
 public:
  HotFunction(Runtime& runtime, DelegateObject& delegate, const DelegateInfo& shape)
      : _runtime(runtime.shared_from_this()), _delegate(runtime.guests->HostSide(delegate)), _shape(shape) {
    DelegateObject* const self = &delegate;
    // Target and method of each call are noted here as bare addresses, so `Equals` and `Identity`
    // never have to enter the domain or read a hot object.
    for (const DelegateObject* one : DelegateObject::CallsOf(self)) _callees.emplace_back(one->target, one->method);
  }

  /// Null in other domains.
  Object* In(Runtime& runtime) const {
    return _runtime.get() == &runtime ? runtime.guests->Behind(_delegate) : nullptr;
  }

  Value Call(std::span<const Value> arguments) override {
    // A callback may wait for a download or an answer longer than its game runs. Only a result can't be left out.
    if (!IsAlive() && !_shape.result) return {};
    // A delegate that owes a result gets here even when the domain is disposed, while one without
    // a result has already returned.
    return Visit(*_runtime, [&](Thread& thread) { return Run(thread, arguments); });
  }
  bool Equals(const DelegateTarget& other) const override {
    auto* same = dynamic_cast<const HotFunction*>(&other);
    return same && same->_runtime == _runtime && same->_callees == _callees;
  }
  // Only the last call counts, so equal functions share an identity but different ones may too:
  // the lists a, b and c, b give the same key. Whoever looks up by it must still compare with
  // `Equals`, as `ImportDelegate` does.
  const void* Identity() const override {
    const auto& [target, method] = _callees.back();
    return reinterpret_cast<const std::byte*>(method) + reinterpret_cast<uintptr_t>(target);  // nobody follows it
  }
  bool IsAlive() const override { return !_runtime->isDisposed; }

 private:
  Value Run(Thread& thread, std::span<const Value> arguments) const {
    // The call may be the end of this function: a listener removes itself.
    const DelegateInfo& shape = _shape;
    Object* delegate = In(thread.runtime);
    Method& invoke = delegate->type->Invoker();
    const Signature& signature = invoke.GetSignature();
    // The hot signature counts the delegate itself as parameter 0, so a delegate of two arguments
    // has three parameters here, and argument i goes to slot i + 1.
    if (signature.parameters.size() != arguments.size() + 1) throw ArgumentException("Parameter count mismatch.");
    Hot::Call call(thread, invoke);
    WriteSlot(call.Argument(0), delegate);
    for (size_t i = 0; i < arguments.size(); ++i) {
      Class& type = *signature.parameters[i + 1].type;
      if (type.kind == Kind::Pointer) throw NotSupportedException("The host can't pass arguments by reference.");
      const Storage& storage = *shape.parameters[i];
      ImportResult(thread, type, arguments[i], call.Argument(i + 1), SharingOf(storage));
    }
    // After this only locals may be used. `shape` refers to the type's own description, not to
    // this object, so it still holds when the call has destroyed the function.
    const void* result = call.Run();
    if (!shape.result || signature.result->kind == Kind::Void) return {};
    return thread.runtime.border->ToValue(thread, *signature.result, result, shape.result);
  }

  const std::shared_ptr<Runtime> _runtime;
  const Value _delegate;
  const DelegateInfo& _shape;
  std::vector<std::pair<const Object*, const Method*>> _callees;
};

}  // namespace

const TypeInfo* RegisteredDelegate(Runtime& runtime, std::string_view fullName) {
  const auto& types = runtime.Part<Registered>().types;
  const auto found = types.find(fullName);
  return found == types.end() ? nullptr : found->second;
}

void Border::RegisterDelegate(const TypeInfo& type) {
  if (!type.delegate) throw ArgumentException(fmt::format("{} is no delegate type.", type.FullName()), "type");
  // The map keeps a view of the name and a pointer to the type, so both must outlive the domain.
  // With two types of one name the first stays, since `emplace` replaces nothing.
  _runtime.Part<Registered>().types.emplace(type.FullName(), &type);
}

void Border::RegisterAllDelegates() { _runtime.Part<Registered>().allowsAll = true; }

Value ExportDelegate(Thread& thread, DelegateObject& delegate, const TypeInfo& type) {
  Runtime& runtime = thread.runtime;
  auto isHosts = [](DelegateObject* each) { return each->method->owner->origin == Origin::Host; };
  DelegateObject* const self = &delegate;
  const auto all = DelegateObject::CallsOf(self);
  if (delegate.list && std::ranges::any_of(all, isHosts)) {
    // The host must find its own among them.
    std::vector<Value> parts;
    // A list of hot A and host B becomes a wrapper for A and the original B, joined to one
    // delegate. A list without host parts skips this and goes out as a single function.
    for (DelegateObject* each : all) parts.push_back(ExportDelegate(thread, *each, type));
    return DelegateInfo::Join(type, parts);
  }
  // Unwraps only what `ImportDelegate` made, and only for exactly the wanted type. The same proxy
  // under another delegate type is wrapped like a hot delegate.
  if (!delegate.list && delegate.method->owner->origin == Origin::Host && delegate.target) {
    const Proxy* proxy = Proxy::Of(*runtime.heap, *delegate.target);
    if (proxy && proxy->value.Type() == &type && delegate.method->Name() == "Invoke") return proxy->value;
  }
  // Checked after the unwrapping, so a host's delegate can return to the host even if its type was
  // never registered.
  if (!runtime.Part<Registered>().allowsAll && !RegisteredDelegate(runtime, type.FullName())) {
    throw NotSupportedException(
        fmt::format("The host can't take a {}: that signature isn't registered with the domain.", type.FullName()));
  }
  const std::shared_ptr<AnyFunction::Target> function =
      std::make_shared<HotFunction>(runtime, delegate, *type.delegate);
  return type.delegate->make(AnyFunction(function));
}

Object* ImportDelegate(Thread& thread, const Value& delegate) {
  Runtime& runtime = thread.runtime;
  const TypeInfo& type = *delegate.Type();
  // A function of another domain gives null from `In` and is then treated like any delegate of the
  // host.
  if (const AnyFunction* function = type.delegate->madeFrom(delegate.Instance())) {
    auto* hot = dynamic_cast<const HotFunction*>(function->GetTarget().get());
    if (Object* own = hot ? hot->In(runtime) : nullptr) return own;
  }
  if (const std::vector<Value> parts = DelegateInfo::Parts(delegate); !parts.empty()) {
    Method& combine = *runtime.loader->Known().delegate.FindMethod("Combine", 2);
    // Combining starts from null: null and a give a, then a and b give the list. Both operands are
    // rooted because importing a part and combining run code that can allocate.
    const Rooted<Object> all(thread, nullptr);
    for (const Value& part : parts) {
      const Rooted next(thread, ImportDelegate(thread, part));
      *static_cast<Object**>(all.Place()) = Invoke<Object*>(thread, combine, all.Get(), next.Get());
    }
    return all.Get();
  }
  Class& caller = runtime.loader->Of(DefinitionOf(type), Origin::Host);
  Proxies& proxies = runtime.Part<Proxies>();
  const void* key = static_cast<const DelegateBase*>(delegate.Instance())->Identity();
  // Equal delegates find the same proxy and so get the same target. As the method is the same for
  // one type too, the hot delegates made from them are equal, though each import makes a new
  // object.
  Object* target = proxies.Find(key, [&](Proxy& proxy, Object&) { return proxy.value == delegate; });
  if (!target) {
    target = runtime.heap->New(caller);
    proxies.Attach(*target, delegate, key);
  }
  auto* made = static_cast<DelegateObject*>(runtime.heap->New(runtime.border->ClassOf(type)));
  made->target = target;
  made->method = &caller.MethodOf(caller.definition->methods[0]);
  return made;
}

}  // namespace Engine::Hot
