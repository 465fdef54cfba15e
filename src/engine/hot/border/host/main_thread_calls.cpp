#include <set>

#include "engine/core/console.h"
#include "engine/hot/border/crossing.h"

/// Members that are for the main thread, when hot code uses them on another one.
namespace Engine::Hot {
namespace {

/// One line in the log is enough for each member.
struct Refused {
  explicit Refused(Runtime&) {}
  std::set<std::string, std::less<>> members;
};

/// Whether an argument is the same when the main thread gets to it. The caller may go on to fill an array or a collection
/// meanwhile.
bool CanWait(const Object* argument) {
  if (!argument || argument->type->IsValueType()) return true;
  const Class& type = *argument->type;
  return type.form == Class::Form::String || type.form == Class::Form::Delegate ||
         (type.form != Class::Form::Array && type.origin != Origin::Library);
}

/// The arguments as objects, `this` first. Null when one of them can't wait.
ArrayObject* Packed(Runtime& runtime, const Signature& signature, std::byte* arguments) {
  Heap& heap = *runtime.heap;
  ArrayObject* all = heap.NewArray(
      runtime.loader->ArrayOf(runtime.loader->Known().object), static_cast<int64_t>(signature.parameters.size()));
  for (Object** next = all->Items<Object*>().data(); const auto& [type, offset] : signature.parameters) {
    if (type->form == Class::Form::Reference) return nullptr;
    *next = heap.Box(*type, arguments + offset);
    if (!CanWait(*next++)) return nullptr;
  }
  return all;
}

}  // namespace

void RefuseOutsideMainThread(Thread& thread, std::string_view member) {
  const std::string message = fmt::format(
      "{} is for the main thread, and was called on another one. Call it after an `await` of what runs there, or "
      "post it to the `SynchronizationContext` of the main thread.",
      member);
  // Nobody looks at the errors of most tasks.
  if (thread.runtime.Part<Refused>().members.emplace(member).second)
    Unlocked(thread, [&] { Console::Warning(message); });
  throw InvalidOperationException(message);
}

void LeaveToMainThread(Thread& thread, Method& method, std::byte* arguments) {
  const Signature& signature = method.GetSignature();
  if (signature.result->kind != Kind::Void) RefuseOutsideMainThread(thread, method.FullName());
  if (!method.IsStatic() && !method.owner->IsValueType()) {
    // A thread that goes on with a destroyed object has to hear of it here, or it would post for ever.
    Receiver::Shortcut shortcut;
    Receiver(thread, *reinterpret_cast<Object**>(arguments), thread.runtime.border->TypeOf(*method.owner), shortcut);
  }
  ArrayObject* packed = Packed(thread.runtime, signature, arguments);
  if (!packed) RefuseOutsideMainThread(thread, method.FullName());
  Invoke(thread, Glue(thread.runtime, "Border.HostCalls", "Post"), &method, packed);
}

}  // namespace Engine::Hot
