#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "engine/core/text.h"
#include "engine/hot/heap/object.h"
#include "engine/hot/threads/thread.h"

/// Running hot code from C++. The thread holds the domain's lock, and the heap may take steps meanwhile.
///
///     auto* text = Invoke<StringObject*>(thread, *object->type->FindMethod("ToString", 0), object);
namespace Engine::Hot {

/// A hot exception on its way through C++. The thread keeps the object until the next one is thrown.
struct Thrown {
  Object* exception;
};

/// A new exception of the library's class of this name, made with its message.
Object* NewException(Thread& thread, std::string_view className, std::string_view message);
[[noreturn]] void Throw(Thread& thread, Object& exception);  ///< From a native method, as `throw` does.

/// One call. Its arguments and its result lie on the thread's stack, so the heap keeps what they refer to.
class Call {
 public:
  Call(Thread& thread, Method& method);  ///< The arguments are zero.
  Call(const Call&) = delete;
  ~Call();

  void* Argument(size_t index) const;  ///< `this` is the first. Who writes a narrow integer here calls `Widen`.
  /// Each throws `Thrown`, or `Aborted` once the domain is disposed. They give the place of the result.
  void* Run();
  void* RunVirtual();  ///< `this` is an object here, also for the method of a struct.

 private:
  void* Enter(Method& method);

  Thread& _thread;
  Method& _method;
  std::byte* _below;
  std::byte* _arguments;
};

/// Makes the value that was written to a slot as memory has it into one as registers have it.
inline void Widen(Kind kind, void* slot) {
  auto widen = [slot](auto narrow) {
    std::memcpy(&narrow, slot, sizeof narrow);
    const int32_t wide = narrow;
    std::memcpy(slot, &wide, sizeof wide);
  };
  switch (kind) {
    case Kind::Int8: return widen(int8_t());
    case Kind::UInt8: return widen(uint8_t());
    case Kind::Int16: return widen(int16_t());
    case Kind::UInt16: return widen(uint16_t());
    default: return;
  }
}

template <class T>
void WriteSlot(void* slot, const T& value) {
  if constexpr (std::is_integral_v<T> && sizeof(T) < sizeof(int32_t)) WriteSlot(slot, static_cast<int32_t>(value));
  else std::memcpy(slot, &value, sizeof value);
}

/// Calls virtually where the method is virtual and its class no value type. Nobody checks the types.
template <class R = void, class... A>
R Invoke(Thread& thread, Method& method, A... arguments) {
  Call call(thread, method);
  [[maybe_unused]] size_t index = 0;
  (WriteSlot(call.Argument(index++), arguments), ...);
  [[maybe_unused]] void* result =
      method.definition->isVirtual && !method.owner->IsValueType() ? call.RunVirtual() : call.Run();
  if constexpr (!std::is_void_v<R>) return *static_cast<R*>(result);
}

/// Translates and assembles a method now rather than at its first call, or finds its native body. Runs no hot code.
void Compile(Runtime& runtime, Method& method);
/// The messages of a compiled method about what it uses that is missing or refused. It throws each when it gets to that
/// place.
const std::vector<std::string>& GapsOf(const Method& method);
/// Runs the static constructor unless that has begun. When it has failed, this and every later call throws a
/// `TypeInitializationException`.
void Initialize(Thread& thread, Class& type);

/// The stack of the hot code that is running on the thread: "  at Zoo.Animal.Feed(System.Int32)", innermost first, one a line.
std::string StackText(Thread& thread);
/// The same for the place where the exception was thrown; absent when it never was. Runs no hot code.
Text StackTraceOf(Runtime& runtime, Object& exception);
/// The arguments and variables of the innermost guest method, `this` first where it has one.
struct Watched {
  std::string_view name;
  Class* type;
  void* value;
};
std::vector<Watched> VariablesOf(Thread& thread);

}  // namespace Engine::Hot
