/*
 * Connects the engine with the installed native shell in both directions. Calls outwards take a
 * shared pointer to the shell and throw when there is none. Messages inwards are numbered by Send,
 * posted to the main thread and there delivered by name to the components of a scene object.
 * Listeners, too, are called by name through reflection, and what the called method throws is
 * unwrapped on the way.
 */
#include "engine/native/native.h"

#include <atomic>
#include <mutex>

#include "engine/core/guarded.h"
#include "engine/core/stand_in.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

// The pointer is read and swapped under the mutex only.
struct {
  std::mutex mutex;
  std::shared_ptr<Native::IShell> shell;
} installed;

// Atomic because Send may run on any thread. The number below is plain, as it is written just in
// the work posted to the main thread.
std::atomic<uint64_t> sentMessages{0};
uint64_t currentMessage = 0;

// Returns a copy, so the shell outlives a call that is under way even if Install replaces it, and
// the lock isn't held during that call.
std::shared_ptr<Native::IShell> Shell() {
  std::lock_guard lock(installed.mutex);
  return installed.shell;
}
std::shared_ptr<Native::IShell> RequireShell() {
  if (auto shell = Shell()) return shell;
  throw NativeException("The app runs without a native shell.");
}

/// What the called method has thrown, without the wrapping of calls by name.
ErrorPtr CauseOf(ErrorPtr error) {
  // Wrappers may be nested. One without an inner error is kept, so that there is something left to
  // throw.
  while (dynamic_cast<const TargetInvocationException*>(error.get()) && error->InnerException()) {
    error = error->InnerException();
  }
  return error;
}

Value CallByName(const Value& target, const MethodInfo& method, std::span<const Value> arguments) {
  try {
    return method.Invoke(target, arguments);
  } catch (const TargetInvocationException& error) {
    // Throw must not return, since no value follows it.
    CauseOf(error.Share())->Throw();
  }
}

/// A component of hot code stands in for the hot object, which has the methods.
Value ReceiverOf(const Ref<Component>& component) {
  auto standIn = component.As<IStandIn>();
  return standIn ? standIn->Original() : Value(component);
}

/// The overload that loses nothing of the message.
const MethodInfo* MethodFor(const TypeInfo& type, std::string_view name, bool hasData) {
  const MethodInfo* withText = type.FindMethod(name, 1);
  // A single parameter of any other type doesn't count as an overload for text.
  if (withText && withText->parameters[0].storage->type != &TypeOf<Text>()) withText = nullptr;
  const MethodInfo* plain = type.FindMethod(name, 0);
  // With both overloads, data decides. With only the one for text, a message without data still
  // goes there, with a null text. With only the plain one, data is dropped.
  return withText && (hasData || !plain) ? withText : plain;
}

void Deliver(const Text& object, const Text& message, const Text& data) {
  bool isHeard = false;
  const Ref<SceneObject> target = SceneObject::Find(object);
  for (const auto& component : target ? target->GetComponents<Component>() : std::vector<Ref<Component>>()) {
    const Value receiver = component ? ReceiverOf(component) : Value();  // an earlier one may have ended it
    const MethodInfo* method = receiver ? MethodFor(*receiver.Type(), message, data != nullptr) : nullptr;
    if (!method) continue;
    // Set before the call, so a method that throws has still heard the message.
    isHeard = true;
    const Value argument = data;
    // The span has one argument or none, to match the method that was found.
    GuardedWork([&] { CallByName(receiver, *method, {&argument, method->parameters.size()}); });
  }
  if (!isHeard) Console::Warning(fmt::format("Nobody called '{}' hears the native message '{}'.", object, message));
}

}  // namespace

Value NativeListener::Call(std::string_view method, const Array<Value>& arguments) {
  const TypeInfo& type = Types::Of(*this);
  const MethodInfo* found = type.FindMethod(method, arguments.Span().size());
  if (!found) throw NativeException(fmt::format("{} doesn't listen to '{}'.", type.FullName(), method));
  Value self;
  // The pointer owns nothing, so `self` doesn't delete the listener, which has to outlive the
  // call. The cast to `void*` yields the address of the whole derived object.
  self.SetShared(type, {std::shared_ptr<void>(), dynamic_cast<void*>(this)});
  return CallByName(self, *found, arguments.Span());
}

void Native::Install(std::shared_ptr<IShell> shell) {
  std::lock_guard lock(installed.mutex);
  // After the swap the parameter holds the former shell, which is let go once the lock is
  // released. Its destructor may therefore ask for the shell without a deadlock.
  installed.shell.swap(shell);
}
bool Native::HasShell() { return Shell() != nullptr; }

NativeObjectPtr Native::Class(const Text& name) {
  if (auto found = RequireShell()->FindClass(name)) return found;
  throw NativeException(fmt::format("The native shell has no class '{}'.", name));
}
NativeObjectPtr Native::Activity() { return RequireShell()->Activity(); }

void Native::Send(Text object, Text method, Text data) {
  // The first number is 1, which leaves 0 to mean that nothing is being delivered.
  const uint64_t number = ++sentMessages;
  MainThread::Post([number, object = std::move(object), method = std::move(method), data = std::move(data)] {
    const uint64_t outer = std::exchange(currentMessage, number);  // a receiver may have waited for this one
    Deliver(object, method, data);
    // When the receiver of message 5 lets 6 be delivered meanwhile, the current number goes 5, 6,
    // 5 and then back to 0.
    currentMessage = outer;
  });
}
uint64_t Native::SentMessages() { return sentMessages; }
uint64_t Native::CurrentMessage() { return currentMessage; }

}  // namespace Engine
