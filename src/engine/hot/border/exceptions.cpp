/*
 * Carries exceptions over the border in both directions and lets them keep their identity on a
 * round trip. Going in, an error that began as a hot exception leads back to that object, one met
 * before leads to its proxy object, and another gets a new object whose fields are filled
 * directly. Going out, a proxy object yields the host's error behind it, while another exception
 * yields a new host error whose origin records its type name, message, stack trace, inner error
 * and the object itself. That origin is what the way in looks at first.
 */
#include "engine/hot/border/proxy.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/natives/natives.h"

/// Exceptions on their way across. Making a hot one runs no hot code, for that may be what has just run out of stack.
namespace Engine::Hot {
namespace {

// Both directions count from 0 and follow an inner exception while the depth is below this. So the
// outermost one keeps at most 64 nested ones, and a chain that leads back to itself ends, too.
constexpr int kMostInnerErrors = 64;

/// What some classes say beside their message: the field of the host's class, and the property of the library's.
struct Particular {
  std::string_view field, property;
};
constexpr Particular kParticulars[] = {{"_parameter", "ParamName"}, {"_fileName", "FileName"}};

/// Null where the object's class has no such field of the library's.
Object** FieldOf(Object& exception, std::string_view name) {
  for (Class* type = exception.type; type; type = type->Base()) {
    // Classes of a guest or the host are passed over; the first class of the library decides, even
    // if it lacks the field.
    if (type->origin != Origin::Library) continue;
    Field* field = type->FindField(name);
    return field ? exception.At<Object*>(field->offset) : nullptr;
  }
  return nullptr;
}

// The C# compiler keeps an automatic property's value in a hidden field named after it, so only
// automatic properties of the library can be found this way.
Object** BehindProperty(Object& exception, std::string_view name) {
  return FieldOf(exception, fmt::format("<{}>k__BackingField", name));
}

Text TextAt(Object** field) { return field ? ToText(static_cast<StringObject*>(*field)) : nullptr; }

Object* Import(Thread& thread, const ErrorPtr& error, int depth) {
  Runtime& runtime = thread.runtime;
  const Exception::Origin* origin = error->GetOrigin();
  if (Object* own = origin && origin->object ? runtime.guests->Behind(*origin->object) : nullptr) return own;
  Proxies& proxies = runtime.Part<Proxies>();
  // Proxies are looked up and attached by the address of the error's data, not of the error. The
  // test passes over a proxy at that address whose object is no exception.
  if (Object* known = proxies.Find(&error->Data(), [&](Proxy&, Object& object) {
        return runtime.loader->Known().exception.Accepts(*object.type);
      })) {
    return known;
  }

  Heap& heap = *runtime.heap;
  Object& exception = *heap.New(runtime.border->ClassOf(Types::Of(*error)));
  const Value value = error;
  // Attached before the inner error is imported, so that a chain coming back to this error finds
  // this object.
  proxies.Attach(exception, value, &error->Data());
  // The library names the parameter by itself.
  const bool namesParameter = dynamic_cast<const ArgumentException*>(error.get());
  *FieldOf(exception, "_message") = ToString(heap, namesParameter ? error->Exception::Message() : error->Message());
  for (auto [field, property] : kParticulars) {
    // An error whose _parameter is "count" gives the object the ParamName "count", if its library
    // class has that property. Errors with an origin skip this.
    const FieldInfo* from = value.Type()->FindField(field);
    Object** to = from && !origin ? BehindProperty(exception, property) : nullptr;
    if (to) *to = ToString(heap, from->Get(value).As<Text>());
  }
  if (const ErrorPtr inner = error->InnerException(); inner && depth < kMostInnerErrors)
    *BehindProperty(exception, "InnerException") = Import(thread, inner, depth + 1);
  return &exception;
}

/// A new error of the nearest class that the host has, too, and can make.
ErrorPtr NearestError(Runtime& runtime, Object& exception) {
  for (Class* type = exception.type; type; type = type->Base()) {
    const TypeInfo* own = runtime.border->EntryOf(*type);
    // A hot class derived from the library's ArgumentException, say, has no entry to use here, so
    // the walk goes on to its base.
    if (!own || !TypeOf<Exception>().Accepts(*own) || !own->HasPublicDefaultConstructor()) continue;
    const Value error = own->Create();
    for (auto [field, property] : kParticulars) {
      if (const FieldInfo* to = own->FindField(field)) to->Set(error, TextAt(BehindProperty(exception, property)));
    }
    return error.As<ErrorPtr>();
  }
  return std::make_shared<Exception>();
}

// Unlike the way in, this runs hot code, as a class can override the property. If that fails, with
// a hot exception or a host error, the stored message serves instead and the export goes on.
Text MessageOf(Thread& thread, Object& exception) {
  try {
    Method& message = *thread.runtime.loader->Known().exception.FindMethod("get_Message", 0);
    return ToText(Invoke<StringObject*>(thread, message, &exception));
  } catch (const Thrown&) {
  } catch (const Exception&) {
  }
  return TextAt(FieldOf(exception, "_message"));
}

ErrorPtr Export(Thread& thread, Object& exception, int depth) {
  Runtime& runtime = thread.runtime;
  // CIL can throw an object of any class, but the field lookups below need a real exception.
  if (!runtime.loader->Known().exception.Accepts(*exception.type))
    return std::make_shared<Exception>(fmt::format("Hot code threw a {}.", exception.type->fullName));
  Exception::Origin origin{.stackTrace = TextAt(FieldOf(exception, "_stackTrace"))};
  ErrorPtr error;
  if (const Proxy* proxy = Proxy::Of(*runtime.heap, exception)) {
    error = proxy->value.As<ErrorPtr>();
    // Without a hot stack trace there is nothing to add, and the host gets its own error back
    // unchanged.
    if (origin.stackTrace == nullptr) return error;
    const Exception::Origin* earlier = error->GetOrigin();
    origin = {error->TypeName(), error->Message(), origin.stackTrace, error->InnerException(),
              earlier ? earlier->object : nullptr};
  } else {
    // Import asks for this value first, which is how the error becomes the same object again in
    // hot code.
    origin.object = std::make_shared<Value>(runtime.guests->HostSide(exception));
    origin.typeName = exception.type->fullName;
    origin.message = MessageOf(thread, exception);
    if (Object* inner = *BehindProperty(exception, "InnerException"); inner && depth < kMostInnerErrors)
      origin.inner = Export(thread, *inner, depth + 1);
    error = NearestError(runtime, exception);
  }
  if (origin.stackTrace != nullptr) error->Data().Set("StackTrace", origin.stackTrace);
  return error->With(std::move(origin));
}

}  // namespace

Object* Border::ToHot(Thread& thread, const ErrorPtr& error) { return error ? Import(thread, error, 0) : nullptr; }

ErrorPtr Border::ToHost(Thread& thread, Object& exception) { return Export(thread, exception, 0); }

}  // namespace Engine::Hot
