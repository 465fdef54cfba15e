#include "engine/hot/natives/natives.h"

#include <map>

#include "engine/core/unicode.h"

namespace Engine::Hot {
namespace {

/// The fields of the library's `Type`.
struct RuntimeType : Object {
  Class* described;
};

/// Filled while the program loads, and only read after that.
auto& Registry() {
  static auto& bodies = *new std::map<std::pair<std::string_view, std::string_view>, NativeBody>;
  return bodies;
}

}  // namespace

Natives::Natives(std::string_view className, std::initializer_list<std::pair<std::string_view, NativeBody>> bodies) {
  for (const auto& [name, body] : bodies) Registry().emplace(std::pair(className, name), body);
}

void BindNative(Runtime& runtime, Method& method) {
  const Class& owner = *method.owner;
  if (owner.origin == Origin::Host) return runtime.border->Bind(method);
  const auto found = owner.origin == Origin::Library && owner.definition
                         ? Registry().find({owner.definition->fullName, method.Name()})
                         : Registry().end();
  if (found == Registry().end()) {
    const char* reason = owner.form == Class::Form::Delegate ? "a delegate is started by Task.Run"
                                                             : "native libraries are not supported";
    throw MissingMethodException(fmt::format("The extern method {} has no body here: {}.", method.FullName(), reason));
  }
  const NativeBody body = found->second.choose ? found->second.choose(method) : found->second;
  if (body.argumentsSize != method.GetSignature().size)
    throw MissingMethodException(fmt::format("The native body of {} takes other arguments.", method.FullName()));
  method.native = body.function;
  method.leaf = reinterpret_cast<void (*)()>(body.leaf);
}

Text ToText(StringObject* string) { return string ? Text(Unicode::FromUtf16(string->View())) : Text(); }

StringObject* ToString(Heap& heap, const Text& text) {
  return text == nullptr ? nullptr : heap.NewString(Unicode::ToUtf16(text));
}

Object* TypeObjectOf(Runtime& runtime, Class& type) {
  if (!type.typeObject) {
    Loader& loader = *runtime.loader;
    Class* own = type.definition && type.arguments.empty() ? &loader.Of(*type.definition, type.origin) : &type;
    Class& kind = own == &type ? loader.Library("System.RuntimeType") : *own;
    kind.Prepare();
    auto* made = static_cast<RuntimeType*>(runtime.heap->New(kind));
    made->described = &type;
    runtime.heap->Keep(*made);
    type.typeObject = made;
  }
  return type.typeObject;
}

Class* ClassOf(Object* typeObject) { return typeObject ? static_cast<RuntimeType*>(typeObject)->described : nullptr; }

std::vector<Class*> ClassesOf(ArrayObject& typeObjects) {
  std::vector<Class*> types;
  for (Object* typeObject : typeObjects.Items<Object*>()) types.push_back(ClassOf(typeObject));
  return types;
}

ArrayObject* TypeObjectsOf(Runtime& runtime, std::span<Class* const> types) {
  ArrayObject* array = runtime.heap->NewArray(runtime.loader->ArrayOf(runtime.loader->Known().type), std::ssize(types));
  for (size_t i = 0; i < types.size(); ++i) array->Data<Object*>()[i] = TypeObjectOf(runtime, *types[i]);
  return array;
}

}  // namespace Engine::Hot
