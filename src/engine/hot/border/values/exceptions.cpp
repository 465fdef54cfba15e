/*
 * Translates errors between the host's exceptions and hot exception objects, with message, inner
 * errors and a few extra properties. Each direction first tries to give back the object that the
 * error began as, through the error's origin or a proxy, and builds a counterpart only if there is
 * none. `Fill` and `ImportError` call each other to bring in the chain of inner errors, while
 * `ExportError` calls itself to take it out. Hot fields are written directly, since no constructor
 * has set them.
 */
#include "engine/hot/border/crossing.h"
#include "engine/hot/border/guests/instance.h"
#include "engine/tasks/task_canceled_exception.h"

/// Exceptions on their way across. Making a hot one runs no constructor, for the stack may just have run out.
namespace Engine::Hot {
namespace {

// The outermost error has depth 0 and an inner one is followed while the depth is below 64, so at
// most 64 inner errors cross. Longer or circular chains are cut there.
constexpr int kMostInnerErrors = 64;

/// What some classes say beside their message: the field of the host's class, and the property of the library's.
struct ExtraProperty {
  std::string_view field, property;
};
constexpr ExtraProperty kExtraProperties[] = {{"_parameter", "ParamName"}, {"_fileName", "FileName"}};

/// Null where the object's class has no such field of the library's.
Object** FieldOf(Object& exception, std::string_view name) {
  // Passes over derived classes that aren't the library's, where a field of the same name could be
  // something else. The first library class decides, whether it has the field or not.
  for (Class* type = exception.type; type; type = type->Base()) {
    if (type->origin != Origin::Library) continue;
    Field* field = type->FindField(name);
    return field ? exception.At<Object*>(field->offset) : nullptr;
  }
  return nullptr;
}

Object** BehindProperty(Object& exception, std::string_view name) {
  // C# keeps an auto-property in a hidden field with the property's name in angle brackets, so the
  // value can be reached without running a getter or setter.
  return FieldOf(exception, fmt::format("<{}>k__BackingField", name));
}

Text TextAt(Object** field) { return field ? ToText(static_cast<StringObject*>(*field)) : nullptr; }

Object* ImportError(Thread& thread, const ErrorPtr& error, int depth);

void Fill(Thread& thread, Object& exception, const ErrorPtr& error, int depth) {
  Runtime& runtime = thread.runtime;
  Heap& heap = *runtime.heap;
  const Rooted rooted(thread, &exception);
  const Value value = error;
  // Attached before the inner errors are imported, so an error that turns up again further down
  // finds this object. Guest exceptions get no proxy, because their class is the game's own.
  if (exception.type->origin != Origin::Guest) runtime.Part<Proxies>().Attach(exception, value, &error->Data());
  // The library names the parameter by itself.
  const bool namesParameter = dynamic_cast<const ArgumentException*>(error.get());
  heap.Store(
      *FieldOf(exception, "_message"), ToString(heap, namesParameter ? error->Exception::Message() : error->Message()));
  for (auto [field, property] : kExtraProperties) {
    const FieldInfo* from = value.Type()->FindField(field);
    // An error that already has an origin began in hot code or passed through it, and its extra
    // properties aren't copied.
    Object** to = from && !error->GetOrigin() ? BehindProperty(exception, property) : nullptr;
    if (to) heap.Store(*to, ToString(heap, from->Get(value).As<Text>()));
  }
  if (const ErrorPtr inner = error->InnerException(); inner && depth < kMostInnerErrors)
    heap.Store(*BehindProperty(exception, "InnerException"), ImportError(thread, inner, depth + 1));
  auto* canceled = dynamic_cast<const OperationCanceledException*>(error.get());
  if (Object** token = canceled ? BehindProperty(exception, "CancellationToken") : nullptr)
    ImportToken(thread, canceled->Token(), token);
}

/// What the host has cancelled was a task to C#, whose authors catch a `TaskCanceledException`.
const TypeInfo& TypeInHotCode(const Exception& error) {
  // Only the exact class is exchanged; classes derived from it keep their own type.
  const TypeInfo& own = Types::Of(error);
  return &own == &TypeOf<OperationCanceledException>() ? TypeOf<TaskCanceledException>() : own;
}

Object* ImportError(Thread& thread, const ErrorPtr& error, int depth) {
  Runtime& runtime = thread.runtime;
  const Exception::Origin* origin = error->GetOrigin();
  const Instance* instance = origin && origin->object ? InstanceIn(*origin->object) : nullptr;
  // An exception that began in this domain comes back as the very same object. One from another
  // domain fails this test and gets a counterpart like any error of the host.
  if (instance && instance->runtime.get() == &runtime) return &instance->Target();
  // Passes over objects under the same key that aren't exceptions.
  auto isException = [&](Proxy&, Object& object) { return runtime.loader->Known().exception.Accepts(*object.type); };
  if (Object* known = runtime.Part<Proxies>().Find(&error->Data(), isException)) return known;
  Object* exception = runtime.heap->New(runtime.border->ClassOf(TypeInHotCode(*error)));
  Fill(thread, *exception, error, depth);
  return exception;
}

/// An error of the nearest class that the host has, too, and can make.
ErrorPtr NearestError(Runtime& runtime, Object& exception) {
  if (ErrorPtr made = runtime.guests->HostErrorOf(exception)) return made;
  for (Class* type = exception.type; type; type = type->Base()) {
    const TypeInfo* own = runtime.border->EntryOf(*type);
    // Climbs until the host has the class, it is an exception and it can be made without
    // arguments. A game's class derived from such a host class arrives as that base, and if
    // nothing fits the result is a plain `Exception`.
    if (!own || !TypeOf<Exception>().Accepts(*own) || !own->HasPublicDefaultConstructor()) continue;
    const Value error = own->Create();
    for (auto [field, property] : kExtraProperties) {
      if (const FieldInfo* to = own->FindField(field)) to->Set(error, TextAt(BehindProperty(exception, property)));
    }
    return error.As<ErrorPtr>();
  }
  return std::make_shared<Exception>();
}

/// The library's `field` stands in for a getter that fails.
Text Ask(Thread& thread, Object& exception, std::string_view getter, bool isVirtual, std::string_view field) {
  // Getters are hot code and may throw. Errors of both sides are swallowed here, since failing to
  // describe an exception mustn't replace it.
  try {
    Call call(thread, *thread.runtime.loader->Known().exception.FindMethod(getter, 0));
    WriteSlot(call.Argument(0), &exception);
    return ToText(*static_cast<StringObject**>(isVirtual ? call.RunVirtual() : call.Run()));
  } catch (const Thrown&) {
  } catch (const Exception&) {
  }
  return TextAt(FieldOf(exception, field));
}

ErrorPtr ExportError(Thread& thread, Object& exception, int depth) {
  Runtime& runtime = thread.runtime;
  // Hot code can throw objects that aren't exceptions, and these have no message or trace to read.
  if (!runtime.loader->Known().exception.Accepts(*exception.type))
    return std::make_shared<Exception>(fmt::format("Hot code threw a {}.", exception.type->fullName));
  const Rooted rooted(thread, &exception);
  Exception::Origin origin{.stackTrace = Ask(thread, exception, "get_StackTrace", false, "_stackTrace")};
  ErrorPtr error;
  if (const Proxy* proxy = Proxy::Of(*runtime.heap, exception)) {
    error = proxy->value.As<ErrorPtr>();
    // A host's error that was never thrown in hot code has no trace to add, so it goes back
    // unchanged.
    if (origin.stackTrace == nullptr) return error;
    const Exception::Origin* earlier = error->GetOrigin();
    origin = {error->TypeName(), error->Message(), origin.stackTrace, error->InnerException(),
              earlier ? earlier->object : nullptr};
  } else {
    // This reference to the hot object is what lets `ImportError` return the same object if the
    // error comes back.
    origin.object = std::make_shared<Value>(runtime.guests->InstanceOf(exception));
    origin.typeName = exception.type->fullName;
    origin.message = Ask(thread, exception, "get_Message", true, "_message");
    if (Object* inner = *BehindProperty(exception, "InnerException"); inner && depth < kMostInnerErrors)
      origin.inner = ExportError(thread, *inner, depth + 1);
    error = NearestError(runtime, exception);
  }
  if (origin.stackTrace != nullptr) error->Data().Set("StackTrace", origin.stackTrace);
  return error->With(std::move(origin));
}

}  // namespace

// For an exception object that exists already. It counts as the outermost one.
void FillException(Thread& thread, Object& exception, const ErrorPtr& error) { Fill(thread, exception, error, 0); }

Object* Border::ToHot(Thread& thread, const ErrorPtr& error) { return error ? ImportError(thread, error, 0) : nullptr; }

ErrorPtr Border::ToHost(Thread& thread, Object& exception) { return ExportError(thread, exception, 0); }

}  // namespace Engine::Hot
