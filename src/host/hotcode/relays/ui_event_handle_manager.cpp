#include "host/hotcode/relays/ui_event_handle_manager.h"

#include <algorithm>
#include <array>

#include "engine/core/guarded.h"
#include "engine/scene/get_or_add.h"
#include "engine/ui/event_system.h"
#include "host/hotcode/relays/ui_proxies.h"

namespace Brannock {
namespace {

using namespace Engine;
using namespace UIProxies;

enum class Group { Pointer, Base, Dynamic };

struct Kind {
  Ref<UIProxyBase> (*addProxy)(SceneObject& to);
  Group group;
};
template <class Proxy>
constexpr Kind Of(Group group) {
  return {[](SceneObject& to) { return Ref<UIProxyBase>(to.AddComponent<Proxy>()); }, group};
}

/// In the order of `UIEventName`.
constexpr std::array kKinds{
    Of<UIProxyBeginDrag>(Group::Pointer),
    Of<UIProxyCancel>(Group::Base),
    Of<UIProxyDeselect>(Group::Base),
    Of<UIProxyDrag>(Group::Pointer),
    Of<UIProxyDrop>(Group::Pointer),
    Of<UIProxyEndDrag>(Group::Pointer),
    Of<UIProxyInitializePotentialDrag>(Group::Pointer),
    Of<UIProxyMove>(Group::Dynamic),
    Of<UIProxyPointerClick>(Group::Pointer),
    Of<UIProxyPointerDown>(Group::Pointer),
    Of<UIProxyPointerEnter>(Group::Pointer),
    Of<UIProxyPointerExit>(Group::Pointer),
    Of<UIProxyPointerUp>(Group::Pointer),
    Of<UIProxyScroll>(Group::Pointer),
    Of<UIProxySelect>(Group::Base),
    Of<UIProxySubmit>(Group::Base),
    Of<UIProxyUpdateSelected>(Group::Base),
};
static_assert(kKinds.size() == static_cast<size_t>(UIEventName::UpdateSelected) + 1);

const Kind& KindOf(UIEventName name) {
  const auto index = static_cast<size_t>(name);
  if (index < kKinds.size()) return kKinds[index];
  throw NullReferenceException("No UIProxy named:" + Value(name).ToText());
}

/// A delegate type that only hot code has comes as a class with this method. Null for what is no such delegate.
const MethodInfo* InvokerOf(const Value& handler) { return handler.Type()->FindMethod("Invoke", 1); }

/// False for a callback of hot code that has been unloaded.
bool MayBeCalled(const Value& handler) {
  const DelegateInfo* type = handler.Type()->delegate;
  const AnyFunction* function = type ? type->madeFrom(handler.Instance()) : nullptr;
  return !function || function->IsAlive();
}

void CallAny(const Value& handler, const Array<Value>& args) {
  if (const DelegateInfo* type = handler.Type()->delegate) type->invoke(handler.Instance(), args.Span());
  else InvokerOf(handler)->Invoke(handler, args.Span());
}

template <class Data>
void Call(const Value& handler, const Array<Value>& args) {
  if (args.Length() == 0) throw IndexOutOfRangeException();
  handler.As<Action<std::shared_ptr<Data>>>()(args[0].As<std::shared_ptr<Data>>());
}

}  // namespace

void UIEventHandleManager::RegisterHandler(Object obj, const UIEventHandleDataPtr& data) {
  RegisterHandlers(obj, {data});
}

void UIEventHandleManager::RegisterHandlers(Object obj, const std::vector<UIEventHandleDataPtr>& dataList) {
  if (!obj) return;
  const auto manager = GetOrAdd<UIEventHandleManager>(obj);
  for (const auto& data : dataList) manager->RegisterEvent(data->Name(), data->Handler());
}

void UIEventHandleManager::UnRegisterHandler(Object obj, const UIEventHandleDataPtr& data) {
  UnRegisterHandlers(obj, {data});
}

void UIEventHandleManager::UnRegisterHandlers(Object obj, const std::vector<UIEventHandleDataPtr>& dataList) {
  const Ref<UIEventHandleManager> manager = obj ? obj->GetComponent<UIEventHandleManager>() : nullptr;
  if (!manager) return;
  for (const auto& data : dataList) manager->UnRegisterEvent(data->Name(), data->Handler());
}

void UIEventHandleManager::RegisterEvent(UIEventName name, const Value& handler) {
  if (!handler) throw ArgumentNullException("handler");
  if (!handler.Type()->delegate && !InvokerOf(handler))
    throw ArgumentException("The handler is no delegate.", "handler");
  if (!handlerDict.Find(name)) CreateProxy(name);
  handlerDict[name].push_back(handler);
}

void UIEventHandleManager::UnRegisterEvent(UIEventName name, const Value& handler) {
  std::vector<Value>* handlers = handlerDict.Find(name);
  if (!handlers) return;
  const auto first = std::ranges::find(*handlers, handler);
  if (first != handlers->end()) handlers->erase(first);
}

Ref<UIProxyBase> UIEventHandleManager::CreateProxy(UIEventName name) {
  const Ref<UIProxyBase> proxy = KindOf(name).addProxy(*Owner());
  proxy->Init(this);
  proxies.push_back(proxy);
  return proxy;
}

void UIEventHandleManager::Trigger(UIEventName name, const Array<Value>& args) {
  const std::vector<Value>* handlers = handlerDict.Find(name);
  if (!handlers) return;
  const Group group = KindOf(name).group;
  for (const Value& handler : std::vector(*handlers)) {
    if (!MayBeCalled(handler)) continue;
    switch (group) {
      case Group::Dynamic: CallAny(handler, args); break;
      case Group::Base: Guarded([&] { Call<UiEventData>(handler, args); }); break;
      case Group::Pointer: Guarded([&] { Call<PointerEventData>(handler, args); }); break;
    }
  }
}

void UIEventHandleManager::OnCreate() {
  if (!EventSystem::Current()) SceneObject::Create("EventSystem")->AddComponent<EventSystem>();
}

}  // namespace Brannock
