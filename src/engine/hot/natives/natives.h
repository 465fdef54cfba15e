#pragma once

#include <array>
#include <initializer_list>
#include <string_view>
#include <tuple>

#include "engine/core/text.h"
#include "engine/hot/machine/cpu.h"
#include "engine/hot/machine/machine.h"
#include "engine/hot/runtime.h"

/// The bodies of the library's `extern` methods, as plain C++ functions.
///
///     extern string Repeat(int count);      // in System.String
///
///     StringObject* Repeat(Thread& thread, StringObject* self, int32_t count) { ... }
///     const Natives strings("System.String", {{"Repeat", Native<Repeat>}});
///
/// A function may begin with `Thread&`, and then with `Method&` for the type arguments. After that it takes what the C#
/// method does, `this` first: numbers as they are, objects and `ref`s as pointers, plain structs by value. A value of a
/// type parameter comes and goes by `ref`. `this` is never null; all else is the function's to check, unless only the
/// library can call it. It fails by throwing the engine's errors, which hot code catches by their names.
namespace Engine::Hot {

struct NativeBody {
  NativeFunction function;
  uint32_t argumentsSize;  ///< To notice a function that doesn't fit its method.
  NativeBody (*choose)(Method& method) = nullptr;
  Threaded::Entry leaf = nullptr;
};

/// For a generic method that has a body of its own for each kind of type argument: `choose` picks it, once.
constexpr NativeBody Chosen(NativeBody (*choose)(Method& method)) { return {nullptr, 0, choose}; }

namespace Detail {

template <class T>
constexpr uint32_t kSlotsOf = std::is_reference_v<T> ? 0 : InSlots(sizeof(T));

template <class T>
T ArgumentOf(Thread& thread, Method& method, std::byte* slot) {
  if constexpr (std::is_same_v<T, Thread&>) return thread;
  else if constexpr (std::is_same_v<T, Method&>) return method;
  else if constexpr (std::is_same_v<T, bool>) return *slot != std::byte();
  else return *reinterpret_cast<T*>(slot);
}

template <auto Function, class R, class... A>
constexpr NativeBody Wrap(R (*)(A...)) {
  return {[](Thread& thread, Method& method, std::byte* arguments, [[maybe_unused]] void* result) {
            [[maybe_unused]] auto next = [&](uint32_t size) { return std::exchange(arguments, arguments + size); };
            std::tuple<A...> taken{ArgumentOf<A>(thread, method, next(kSlotsOf<A>))...};
            if constexpr (std::is_void_v<R>) std::apply(Function, taken);
            else WriteSlot(result, std::apply(Function, taken));
          },
          (kSlotsOf<A> + ... + 0)};
}

template <auto Function, class Signature>
struct Leaf;

template <auto Function, class R, class... A>
struct Leaf<Function, R (*)(A...)> {
  using Result = std::conditional_t<(sizeof(R) < sizeof(int32_t)), int32_t, R>;

  HOT_INLINE static bool Run(Threaded::Cpu& cpu) {
    const std::tuple<A...> taken{cpu.TakeValue<A>()...};
    std::byte* result = cpu.TakeRegister();
    const Result given = std::apply(Function, taken);
    cpu.Forget();
    cpu.Yield(result, given);
    return true;
  }
};

}  // namespace Detail

template <auto Function>
constexpr NativeBody Native = Detail::Wrap<Function>(+Function);

/// For a short function from numbers and objects to a number. It throws nothing, allocates nothing and knows no thread, so
/// an instruction of its own can call it with what lies in the registers.
template <auto Function>
constexpr NativeBody Leaf = [] {
  NativeBody body = Native<Function>;
  body.leaf = &Threaded::Handle<Detail::Leaf<Function, decltype(+Function)>>;
  return body;
}();

/// Registers the natives of one class as the program loads. They are found by name, so `extern`s have no overloads.
struct Natives {
  Natives(std::string_view className, std::initializer_list<std::pair<std::string_view, NativeBody>> bodies);
};

/// Sets `method.native` of an `extern` method of the library or the host. `MissingMethodException` when there is none.
void BindNative(Runtime& runtime, Method& method);

Text ToText(StringObject* string);  ///< Null is absent.
StringObject* ToString(Heap& heap, const Text& text);

/// The `System.Type` of a class, and back. The second gives null for null.
Object* TypeObjectOf(Runtime& runtime, Class& type);
Class* ClassOf(Object* typeObject);
std::vector<Class*> ClassesOf(ArrayObject& typeObjects);
ArrayObject* TypeObjectsOf(Runtime& runtime, std::span<Class* const> types);

}  // namespace Engine::Hot
