#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

Object* FromHandle(Thread& thread, Class* type) { return type ? TypeObjectOf(thread.runtime, *type) : nullptr; }
StringObject* TextOf(Thread& thread, Object* self) { return ToString(*thread.runtime.heap, ClassOf(self)->fullName); }

const Natives types("System.Type", {{"GetTypeFromHandle", Native<FromHandle>}, {"ToString", Native<TextOf>}});

}  // namespace
}  // namespace Engine::Hot
