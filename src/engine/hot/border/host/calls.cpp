/*
 * Carries calls from hot code to the host. `BindCall` makes a method's plan and picks the native
 * function that suits it: `CallPlainly` where arguments can be passed as they lie or as texts,
 * `CallConverting` where `Value`s are needed, `ConstructObject` for classes, and short ways for a
 * few frequent questions. The first two ask `Prepare`, which may end the call, then look for a
 * redirection, and only then run the thunk. `Receiver` finds the host's instance behind a hot
 * reference. Plans and redirections live together in `Plans`, so either may come first.
 */
#include <deque>

#include "engine/core/assert.h"
#include "engine/core/console.h"
#include "engine/core/temporary.h"
#include "engine/hot/border/guests/ownership.h"
#include "engine/hot/border/host/changes.h"
#include "engine/hot/border/values/texts.h"
#include "engine/hot/machine/structs.h"

/// Calls of the host's methods. Each has a plan, made once, that says how its arguments get to the thunk.
namespace Engine::Hot {
namespace {

using Role = Binding::Role;

// Sizes the arrays of pointers on the stack. `MakePlan` refuses methods with more parameters, so
// the calls themselves needn't check.
constexpr size_t kMostParameters = 32;
constexpr size_t kMostTexts = 4;  ///< In a plain call.
constexpr size_t kLargestPlainResult = 256;

struct ParameterPlan {
  // The order matters: `IsAllPlain` takes everything up to `Text` for what needs no `Value`.
  enum class Way : uint8_t {
    InPlace,    ///< The thunk reads it where it lies.
    Flag,       ///< Likewise, once it is 0 or 1.
    Text,       ///< A `Text` that the call keeps.
    Converted,  ///< By way of a `Value`.
    Type,       ///< The `T` of a generic method.
  };
  Way way;
  bool isReference;
  bool isOut;
  // A null object given here becomes the default of the storage instead of being converted.
  bool mayBeNone;
  uint32_t offset;  ///< In the block of arguments.
  Class* type;      ///< The class of the value itself, also for a reference.
  // Null for `Type`, whose plan holds nothing but its way. So `In` must not be called for that.
  const Storage* storage;

  /// Where the value lies.
  void* In(std::byte* arguments) const {
    // The slot of a reference holds the value's address, which may be null. A value in the block
    // itself has an address in any case.
    void* place = isReference ? *reinterpret_cast<void**>(arguments + offset) : arguments + offset;
    if (!place) throw NullReferenceException();
    // The host must not see what the caller had in an `out` variable. Converted ones get their
    // default in `Arguments::Pass`.
    if (isOut && way != Way::Converted) std::memset(place, 0, storage->size);
    // Hot code may have any byte in a bool, and C++ allows only 0 and 1: a 2 becomes 1 here, in
    // the caller's place.
    if (way == Way::Flag) *static_cast<uint8_t*>(place) = *static_cast<uint8_t*>(place) != 0;
    return place;
  }
};

struct Plan {
  const MethodInfo& method;
  bool constructs;
  // The thunk gets a `PlainStruct` by its address in hot memory. A `Struct` is copied to a `Value`
  // for the call, and back afterwards.
  enum class Self : uint8_t { None, Object, PlainStruct, Struct } self = Self::None;
  std::vector<ParameterPlan> parameters;
  Class* result = nullptr;  ///< For a struct's constructor, the struct.
  // Stays true without a result, so that methods that give nothing can be called plainly.
  bool hasPlainResult = true;
  bool givesText = false;
  const TypeInfo* typeArgument = nullptr;
  Texts* texts = nullptr;
  bool isForMainThread = false;  ///< It gets or gives engine objects, or its class is marked `MainThread`.
  bool makes = false;            ///< `ownership.h` explains this one and the next two.
  bool moves = false;
  bool sparesHost = false;
  bool hasSpared = false;                 ///< One line in the log is enough.
  const PropertyInfo* changes = nullptr;  ///< What this sets, if the next game would find it changed.
  uint64_t rememberedAt = 0;              ///< The version of `RememberedMembers` that knows this static property.
  // Filled by `Receiver::Find`, and of use for as long as the receivers are of one type.
  Receiver::Shortcut shortcut;
  // Points into `Plans`, and is null when the host's method itself is called.
  const Border::Redirection* redirection = nullptr;

  Engine::Text TextIn(const ParameterPlan& parameter, std::byte* arguments) const {
    return texts->ToHost(*static_cast<StringObject**>(parameter.In(arguments)));
  }
};

class Plans {
 public:
  explicit Plans(Runtime&) {}

  // A plan that comes late gets the redirections registered before it, in their order, and keeps
  // the first that fits.
  Plan& Add(Plan made) {
    Plan& plan = _plans.emplace_back(std::move(made));
    for (const Redirected& entry : _redirected) Apply(entry, plan);
    return plan;
  }
  void Redirect(const MethodInfo& method, Border::Redirection handler) {
    const Redirected& entry = _redirected.emplace_back(&method, std::move(handler));
    for (Plan& plan : _plans) Apply(entry, plan);
  }

 private:
  using Redirected = std::pair<const MethodInfo*, Border::Redirection>;

  /// A call through an interface or a base class arrives at the method of the object's own class.
  static bool StandsFor(const MethodInfo& method, const MethodInfo& declared) {
    auto typeOf = [](const ParameterInfo& parameter) { return parameter.storage->type; };
    // With `Base.Draw` redirected, the plan of `Derived.Draw` takes the handler too if its
    // parameters have the same types. Two different thunks mark a method that can be overridden.
    // For all others, only the very same entry will do.
    return &method == &declared ||
           (declared.thunk != declared.directThunk && !method.isStatic && method.name == declared.name &&
            declared.declaringType->Accepts(*method.declaringType) &&
            std::ranges::equal(method.parameters, declared.parameters, {}, typeOf, typeOf));
  }
  // The first handler stays, whatever is registered later. Constructors are left alone.
  static void Apply(const Redirected& entry, Plan& plan) {
    if (!plan.redirection && !plan.constructs && StandsFor(plan.method, *entry.first)) plan.redirection = &entry.second;
  }

  // Methods keep pointers to their plans, and plans to their redirections. A deque doesn't move
  // its elements when it grows at the end, as a vector would.
  std::deque<Plan> _plans;
  std::deque<Redirected> _redirected;
};

template <class T>
T* SelfIn(std::byte* arguments) {
  T* self = *reinterpret_cast<T**>(arguments);
  if (!self) throw NullReferenceException();
  return self;
}

// An object of the host is noted at each call, a hot one never. A static property is noted once
// for each version: when `rememberedAt` equals the current version already, there is nothing to
// do. The exchange stores the new version along the way.
void RememberChanged(Thread& thread, Plan& plan, std::byte* arguments) {
  HotCode& game = *thread.runtime.guest;
  Value object;
  if (plan.self == Plan::Self::Object) {
    const Receiver receiver(thread, SelfIn<Object>(arguments), *plan.method.declaringType, plan.shortcut);
    if (receiver.IsGuest()) return;
    object = receiver.Whole();
  } else if (const uint64_t now = RememberedMembers::Version(); std::exchange(plan.rememberedAt, now) == now) {
    return;
  }
  // `object` is still empty for a static property.
  InHost(thread, [&] { game.Remember(ChangedBy(plan.method, *plan.changes, object)); });
}

/// Stands apart to keep `Prepare` short, which comes before every call.
[[gnu::noinline]] bool LeaveOut(Method& method, Plan& plan) {
  if (!std::exchange(plan.hasSpared, true))
    Console::Warning(fmt::format("{} leaves out objects that aren't the game's.", method.FullName()));
  return false;
}

/// Keeps the host as the next game should find it, and other threads from what is the main one's. False when the call
/// isn't to be made.
bool Prepare(Thread& thread, Method& method, Plan& plan, std::byte* arguments) {
  // The call is handed over as a whole. False keeps the caller from making it a second time on
  // this thread.
  if (plan.isForMainThread && !thread.IsMain()) [[unlikely]] {
    LeaveToMainThread(thread, method, arguments);
    return false;
  }
  // Comes before the change is remembered, since a call that is left out changes nothing.
  if (plan.sparesHost && IsKeptByHost(thread, arguments)) [[unlikely]]
    return LeaveOut(method, plan);
  if (plan.changes) [[unlikely]]
    RememberChanged(thread, plan, arguments);
  return true;
}

/// A hot object comes to the host's method when it doesn't override it, or asks for its base's.
MethodInfo::Thunk ThunkFor(const MethodInfo& method, const Receiver& receiver) {
  if (!receiver.IsGuest()) return method.thunk;
  // The ordinary thunk would arrive at the adaptor's override, which calls the hot method again:
  // `base.OnUpdate()` in a hot component would never end.
  if (method.directThunk) return method.directThunk;
  throw NotImplementedException(fmt::format("{}.{} is abstract.", method.declaringType->FullName(), method.name));
}

void CallRedirected(Thread& thread, Method& method, Plan& plan, std::byte* arguments, void* result) {
  Border& border = *thread.runtime.border;
  Value self;
  if (plan.self == Plan::Self::Object)
    self = Receiver(thread, SelfIn<Object>(arguments), *plan.method.declaringType, plan.shortcut).Whole();
  else if (plan.self != Plan::Self::None) self = border.ToValue(thread, *method.owner, SelfIn<void>(arguments));
  // Each parameter has its entry, the type argument included, so a handler finds them at the
  // positions of the host's method.
  std::vector<Value> values;
  for (const ParameterPlan& parameter : plan.parameters) {
    if (parameter.way == ParameterPlan::Way::Type) values.emplace_back(plan.typeArgument);
    else values.push_back(border.ToValue(thread, *parameter.type, parameter.In(arguments), parameter.storage));
  }
  Value given;
  InHost(thread, [&] { given = (*plan.redirection)(self, values); });
  if (plan.result) ImportResult(thread, *plan.result, given, result, Sharing::Shared);
}

/// Nothing but numbers, plain structs and, where the call says so, texts.
template <bool hasTexts>
void CallPlainly(Thread& thread, Method& method, std::byte* arguments, void* result) {
  // Without texts, the array for them has no elements, and the code for them drops out.
  Plan& plan = *static_cast<Plan*>(method.nativeContext);
  if (!Prepare(thread, method, plan, arguments)) return;
  if (plan.redirection) [[unlikely]]
    return CallRedirected(thread, method, plan, arguments, result);
  const MethodInfo& info = plan.method;
  void* in[kMostParameters];
  // The last one is for the result. Four text arguments take 0 to 3, and a text that is given back
  // lands in `texts[4]`, so it can't overwrite an argument.
  std::array<Text, hasTexts ? kMostTexts + 1 : 0> texts;
  size_t textCount = 0;
  for (void** next = in; const ParameterPlan& parameter : plan.parameters) {
    if (hasTexts && parameter.way == ParameterPlan::Way::Text)
      *next++ = &(texts[textCount++] = plan.TextIn(parameter, arguments));
    else *next++ = parameter.In(arguments);
  }
  // The place of the result may be that of an argument.
  alignas(kSlot) std::byte room[kLargestPlainResult];
  void* out = room;
  if constexpr (hasTexts) {
    if (plan.givesText) out = &texts.back();
  }

  if (plan.self == Plan::Self::Object) {
    const Receiver receiver(thread, SelfIn<Object>(arguments), *info.declaringType, plan.shortcut);
    const MethodInfo::Thunk thunk = ThunkFor(info, receiver);
    InHost(thread, [&] { thunk(info, receiver.Instance(), in, out); });
  } else if (info.declaringType->kind == TypeKind::Struct) {
    // A plain struct has nothing to wait for, and nobody to call.
    info.thunk(info, plan.self == Plan::Self::None ? nullptr : SelfIn<void>(arguments), in, out);
  } else {
    InHost(thread, [&] { info.thunk(info, nullptr, in, out); });
  }
  if (!plan.result) return;
  if constexpr (hasTexts) {
    if (plan.givesText) return WriteSlot(result, plan.texts->ToHot(texts.back()));
  }
  // A struct's constructor gives hot code no result. What the thunk made goes to the place that
  // `this` points to.
  if (plan.constructs) {
    std::memcpy(SelfIn<void>(arguments), out, info.result->size);
  } else if (info.result->size <= kSlot) {
    // Copies a whole slot whatever the size, which `room` is large enough for. For a small number,
    // `Widen` then settles the bytes above it.
    std::memcpy(result, out, kSlot);
    Widen(plan.result->kind, result);
  } else {
    Threaded::CopyStruct(result, out, info.result->size);
  }
}

/// The arguments of a call as the thunk takes them.
class Arguments {
 public:
  Arguments(Thread& thread, Plan& plan, std::byte* block)
      : _thread(thread), _plan(plan), _block(block), _converted(plan.parameters.size()) {
    // The pointers in `in` may lead into the elements of `_converted`. That gets its full size
    // beforehand and must not grow later, or they would dangle.
    for (size_t i = 0; i < _converted.size(); ++i) in[i] = Pass(plan.parameters[i], _converted[i]);
  }

  /// Brings home what the host did to references.
  void Return() {
    for (size_t i = 0; i < _converted.size(); ++i) {
      const ParameterPlan& parameter = _plan.parameters[i];
      // References passed in place were written by the thunk itself, and arguments by value have
      // nothing to bring home.
      if (parameter.way != ParameterPlan::Way::Converted || !parameter.isReference) continue;
      Import(_thread, *parameter.type, Loaded(*parameter.storage, in[i]), parameter.In(_block),
             SharingOf(*parameter.storage));
    }
  }

  void* in[kMostParameters];

 private:
  // Keeps whatever one argument needs until the call is over, so it has to outlive the thunk.
  struct Converted {
    Text text;
    Value value;
    Temporary slot;
  };

  void* Pass(const ParameterPlan& parameter, Converted& converted) {
    // Has to come first, because a type argument has neither an offset nor a storage that the ways
    // below could use.
    if (parameter.way == ParameterPlan::Way::Type) return &_plan.typeArgument;
    if (parameter.way == ParameterPlan::Way::Text) return &(converted.text = _plan.TextIn(parameter, _block));
    if (parameter.way != ParameterPlan::Way::Converted) return parameter.In(_block);
    const Storage& storage = *parameter.storage;
    // Nothing is read from an `out` variable, and a missing object has nothing to convert. The
    // host gets a default for both.
    if (parameter.isOut || (parameter.mayBeNone && !*static_cast<Object**>(parameter.In(_block)))) {
      converted.slot.FillDefault(storage);
      return converted.slot.Place();
    }
    converted.value = _thread.runtime.border->ToValue(_thread, *parameter.type, parameter.In(_block), &storage);
    // That is a copy already.
    if (storage.type->kind == TypeKind::Struct && IsByValue(storage)) return converted.value.Instance();
    converted.slot.Fill(storage, converted.value);
    return converted.slot.Place();
  }

  Thread& _thread;
  Plan& _plan;
  std::byte* _block;
  std::vector<Converted> _converted;
};

/// Gives the result, unless that is plain: then it is in `plain`.
Value Run(Thread& thread, Plan& plan, MethodInfo::Thunk thunk, void* instance, std::byte* block, void* plain) {
  const MethodInfo& method = plan.method;
  Arguments arguments(thread, plan, block);
  Temporary out;
  if (method.result) out.Reserve(*method.result);
  InHost(thread, [&] {
    thunk(method, instance, arguments.in, out.Place());
    // Marked only after the thunk has returned. When that throws, `out` holds no result that would
    // have to be destroyed.
    if (method.result) out.SetFilled(*method.result);
  });
  // Not reached when the host throws, so converted references then keep what the caller had in
  // them.
  arguments.Return();
  if (!method.result) return {};
  if (!plan.hasPlainResult) return Loaded(*method.result, out.Place());
  std::memcpy(plain, out.Place(), method.result->size);
  return {};
}

/// What an object lends of itself keeps the whole object.
void KeepOwner(Value& given, const Value& owner) {
  // A pointer that isn't null but has a count of 0 is merely lent, as when a getter gives a
  // reference to a member. The new one points to the same part and shares the owner's count, so
  // the part can't outlive the whole.
  if (const auto lent = given.Shared(); lent && lent.use_count() == 0) {
    if (auto whole = owner.Shared()) given.SetShared(*given.Type(), {std::move(whole), lent.get()});
  }
}

void CallConverting(Thread& thread, Method& method, std::byte* arguments, void* result) {
  Plan& plan = *static_cast<Plan*>(method.nativeContext);
  if (!Prepare(thread, method, plan, arguments)) return;
  if (plan.redirection) return CallRedirected(thread, method, plan, arguments, result);
  const MethodInfo& info = plan.method;
  // Takes no room when the result comes back as a `Value`.
  const Scratch plain(thread, plan.hasPlainResult && info.result ? info.result->size : 0);
  Value given;
  if (plan.self == Plan::Self::Object) {
    const Receiver receiver(thread, SelfIn<Object>(arguments), *info.declaringType, plan.shortcut);
    // Lives until the end of this block, so its destructor looks at where the object is after the
    // host has moved it.
    std::optional<Moving> moving;
    if (plan.moves) moving.emplace(*thread.runtime.guest, receiver.Whole());
    given = Run(thread, plan, ThunkFor(info, receiver), receiver.Instance(), arguments, plain.Place());
    KeepOwner(given, receiver.Whole());
  } else if (plan.self == Plan::Self::Struct) {
    void* self = SelfIn<void>(arguments);
    // The method works on a copy in the host's form, and the copy is written back as a whole,
    // since the method may have changed any of it. A result that points into the copy gets to own
    // it before that.
    const Value copy = thread.runtime.border->ToValue(thread, *method.owner, self);
    given = Run(thread, plan, info.thunk, copy.Instance(), arguments, plain.Place());
    KeepOwner(given, copy);
    Import(thread, *method.owner, copy, self, Sharing::Sole);
  } else {
    // Here `this` is plain, or there is none, as for a static method or a struct's constructor.
    void* self = plan.self == Plan::Self::None ? nullptr : SelfIn<void>(arguments);
    given = Run(thread, plan, info.thunk, self, arguments, plain.Place());
  }

  if (!plan.result) return;
  // Happens before the result goes to hot code, so the game owns the object from the start.
  if (plan.makes) thread.runtime.guest->Own(given.As<Ref<Engine::Object>>());
  if (plan.hasPlainResult) {
    std::memcpy(plan.constructs ? SelfIn<void>(arguments) : result, plain.Place(), info.result->size);
    Widen(plan.result->kind, result);
  } else if (plan.constructs) {
    Import(thread, *plan.result, given, SelfIn<void>(arguments), Sharing::Sole);
  } else {
    // `given` and the pointer that counts hold it, and perhaps somebody in the host. Nobody does what lies in `given`, or
    // is only lent.
    const long holders = given.Shared().use_count();
    // Exactly two means that hot code may have the object for itself. Three or more means that the
    // host has it as well, and 0 that nothing counts it, so both are treated as shared.
    ENGINE_ASSERT(holders != 1);
    ImportResult(thread, *plan.result, given, result, holders == 2 ? Sharing::Given : Sharing::Shared);
  }
}

// The class of the object decides, not that of the constructor: a hot class comes here when it
// calls the constructor of its base in the host. Errors go another way than all other objects, as
// they are filled in rather than attached to.
void ConstructObject(Thread& thread, Method& method, std::byte* arguments, void*) {
  Runtime& runtime = thread.runtime;
  Object& self = *SelfIn<Object>(arguments);
  const TypeInfo& type = runtime.border->TypeOf(*method.owner);
  const bool isError = TypeOf<Exception>().Accepts(type);
  if (!thread.IsMain() && IsEngineObject(type)) RefuseOutsideMainThread(thread, self.type->fullName);
  const bool isGuest = self.type->origin == Origin::Guest;
  if (isGuest && !isError) {
    // The host side of a hot object is made by `Guests`, as a `type` at least. The thunk of this
    // constructor isn't run.
    runtime.guests->HostSide(self, &type);
    return;
  }
  auto* plan = static_cast<Plan*>(method.nativeContext);
  // A hot exception can do without a constructor in the host. For any other object that gets this
  // far, that is an error.
  if (!plan && isGuest) return;
  // Beyond this, an object of the host must be of exactly the class whose constructor is called,
  // since the thunk makes that class and no other.
  if (!plan || (!isGuest && self.type != method.owner))
    throw MissingMethodException(
        fmt::format("Hot code can't make a {} by {}.", self.type->fullName, method.FullName()));
  const Value made = Run(thread, *plan, plan->method.thunk, nullptr, arguments, nullptr);
  // An object stands for one of the host's and no more, so a second constructor call on it must
  // not attach another.
  if (!isGuest && runtime.heap->PeerOf(self)) throw InvalidOperationException("The object has been made already.");
  // The error made here is kept with the hot exception, which is then filled from it like one of
  // the host's.
  if (isGuest) runtime.guests->HostErrorOf(self) = made.As<ErrorPtr>();
  if (isError) return FillException(thread, self, made.As<ErrorPtr>());
  runtime.Part<Proxies>().Attach(self, made, made.Instance());
  // The pointer passed on leads to the `Engine::Object` within what was made, and shares the count
  // of the whole.
  if (void* part = made.Type()->Cast(made.Instance(), TypeOf<Engine::Object>()))
    runtime.guests->Keep({made.Shared(), static_cast<Engine::Object*>(part)});
}

void CallNothing(Thread&, Method& method, std::byte*, void*) {
  throw NotSupportedException(fmt::format("The host has nothing behind {}.", method.FullName()));
}

// Null and a box of any other class are unequal. Otherwise both sides become `Value`s, so the
// host's own comparison decides.
bool StructEquals(Thread& thread, Method& method, void* self, Object* other) {
  Border& border = *thread.runtime.border;
  return other && other->type == method.owner &&
         border.ToValue(thread, *method.owner, self) == border.ToValue(thread, *method.owner, other->Boxed());
}

// Hashes the same `Value` that `StructEquals` compares, to keep the two in step.
int32_t StructHashCode(Thread& thread, Method& method, void* self) {
  return static_cast<int32_t>(thread.runtime.border->ToValue(thread, *method.owner, self).Hash());
}

/// The engine's objects answer this one question even when they have gone.
bool IsDestroyed(Thread& thread, Object* self) {
  if (!self) throw NullReferenceException();
  // Goes around `Receiver`, which throws for destroyed objects. One of the host's is asked through
  // its proxy, a hot one through the engine part of its instance.
  if (const Proxy* proxy = Proxy::Of(*thread.runtime.heap, *self)) return proxy->IsDestroyed();
  const Value instance = thread.runtime.guests->InstanceOf(*self);
  return static_cast<Engine::Object*>(instance.Type()->Cast(instance.Instance(), TypeOf<Engine::Object>()))
      ->IsDestroyed();
}

/// How C# compares them: one that is destroyed counts as null.
bool Exists(Thread& thread, Object* object) { return object && !IsDestroyed(thread, object); }
// A destroyed object equals null, and also any other destroyed one. Living objects are equal only
// when they are the same.
bool AreSame(Thread& thread, Object* a, Object* b) { return a == b || (!Exists(thread, b) && !Exists(thread, a)); }
bool Differ(Thread& thread, Object* a, Object* b) { return !AreSame(thread, a, b); }

/// Members of the engine's objects that are asked all the time, and of destroyed ones, too.
NativeFunction FindShortWay(const MethodInfo* method) {
  // Looked up by the address of the entry, so only these methods of `Engine::Object` itself are
  // found, not others of the same name.
  static const std::unordered_map<const MethodInfo*, NativeFunction> known = [] {
    const TypeInfo& type = TypeOf<Engine::Object>();
    return std::unordered_map<const MethodInfo*, NativeFunction>{
        {type.FindMethod("get_IsDestroyed", 0), Native<IsDestroyed>.function},
        {type.FindMethod("op_Equality", 2), Native<AreSame>.function},
        {type.FindMethod("op_Inequality", 2), Native<Differ>.function},
        {type.FindMethod("op_Implicit", 1), Native<Exists>.function}};
  }();
  const auto found = known.find(method);
  return found == known.end() ? nullptr : found->second;
}

bool IsText(const Storage& storage) { return storage.type->kind == TypeKind::Text && IsByValue(storage); }

size_t CountTexts(const Plan& plan) {
  return std::ranges::count(plan.parameters, ParameterPlan::Way::Text, &ParameterPlan::way);
}

// Compares the host's declaration with the hot signature once, so that a call only has to follow
// the plan. `BindCall` chooses the native function by what is found here.
Plan MakePlan(Runtime& runtime, Method& method, const Binding& binding) {
  const MethodInfo& info = *binding.method;
  if (info.parameters.size() > kMostParameters)
    throw NotSupportedException(fmt::format("{} has too many parameters.", method.FullName()));
  Plan plan{.method = info, .constructs = binding.role == Role::Construct, .texts = &runtime.Part<Texts>()};
  const bool isStruct = method.owner->IsValueType();
  if (!info.isStatic && !plan.constructs) {
    using enum Plan::Self;
    plan.self = !isStruct ? Object : IsPlain(runtime.border->TypeOf(*method.owner)) ? PlainStruct : Struct;
  }

  const Signature& signature = method.GetSignature();
  const bool isGeneric = !method.arguments.empty();
  // Only the first type argument is passed on.
  if (isGeneric) plan.typeArgument = &runtime.border->TypeOf(*method.arguments[0]);
  // The hot signature begins with `this` for an instance method, which the host's list leaves out.
  auto next = signature.parameters.begin() + !info.isStatic;
  for (const ParameterInfo& parameter : info.parameters) {
    using enum ParameterPlan::Way;
    // The host takes the type as a parameter, which the hot signature doesn't have, so `next`
    // stays where it is. With `typeParameter` 0, the host's second parameter belongs to the first
    // hot one.
    if (isGeneric && std::ssize(plan.parameters) == info.typeParameter) {
      plan.parameters.push_back({Type});
      continue;
    }
    const Storage& storage = *parameter.storage;
    const auto [type, offset] = *next++;
    // A text by reference isn't a `Text` here, because what the host puts there has to be brought
    // home, and `Arguments::Return` does that only for converted ones.
    plan.parameters.push_back(
        {IsText(storage) && !parameter.isReference ? Text
         : !IsPlain(storage)                       ? Converted
         : storage.type->kind == TypeKind::Bool    ? Flag
                                                   : InPlace,
         parameter.isReference, parameter.isOut, parameter.mayBeNone, offset,
         parameter.isReference ? type->element : type, &storage});
  }
  plan.isForMainThread =
      IsEngineObject(*info.declaringType) || IsMarked(*info.declaringType, "MainThread") ||
      (info.result && IsEngineObject(*info.result->type)) ||
      std::ranges::any_of(
          info.parameters, [](const ParameterInfo& parameter) { return IsEngineObject(*parameter.storage->type); });
  plan.makes = info.HasMark("Makes");
  plan.moves = info.HasMark("Moves");
  plan.sparesHost = info.HasMark("SparesHost");
  plan.changes = FindChanged(info);
  if (info.result) {
    // The hot signature of a constructor names no result, so its class stands in for one.
    plan.result = plan.constructs ? method.owner : signature.result;
    // Bytes can be copied as they are only when the hot class is the very one that stands for the
    // host's type. Any other needs a conversion, even if the host's type is plain.
    plan.hasPlainResult = IsPlain(*info.result) && plan.result == &runtime.border->ClassOf(*info.result->type);
    plan.givesText = IsText(*info.result);
  }
  return plan;
}

/// Whether it needs no `Value`.
bool IsAllPlain(const Plan& plan) {
  auto liesReady = [](const ParameterPlan& parameter) { return parameter.way <= ParameterPlan::Way::Text; };
  const TypeInfo& owner = *plan.method.declaringType;
  // A method that moves objects needs the `Moving` that only `CallConverting` sets up. The limits
  // on texts and on the size of the result are those of the arrays in `CallPlainly`.
  return !plan.moves && (owner.kind != TypeKind::Struct || IsPlain(owner)) && plan.self != Plan::Self::Struct &&
         (plan.hasPlainResult || plan.givesText) && CountTexts(plan) <= kMostTexts &&
         (!plan.result || plan.method.result->size <= kLargestPlainResult) &&
         std::ranges::all_of(plan.parameters, liesReady);
}

/// Some components are sounds or the like to their users, who ask them how they are long after their end. What a class
/// that is marked so adds to a component works as long as hot code keeps the object.
bool AnswersWhenDestroyed(const Value& object, const TypeInfo& as) {
  // Members that come from a base class such as `Component` still throw, since `as` is that class
  // then. A shared pointer is required because a `Ref` keeps nothing, so the memory could be gone.
  return object.Type()->FindMark("AnswersWhenDestroyed") && (as.IsInterface() || &as == object.Type()) &&
         object.Shared();
}

}  // namespace

void Receiver::Find(Thread& thread, Object* self, const TypeInfo& as, Shortcut& shortcut) {
  if (!self) throw NullReferenceException();
  _proxy = Proxy::Of(*thread.runtime.heap, *self);
  if (!_proxy) {
    // An object of the host gets its proxy at the end of `ConstructObject`. Without one, no
    // constructor has finished.
    if (self->type->origin == Origin::Host) throw InvalidOperationException("The object has not been made.");
    _adaptor = thread.runtime.guests->HostSide(*self, &as);
  }
  // For a hot object, an empty host side means the same as a destroyed one behind a proxy.
  if (_proxy ? _proxy->IsDestroyed() && !AnswersWhenDestroyed(_proxy->value, as) : !_adaptor)
    throw NullReferenceException("The object has been destroyed.");
  const TypeInfo* type = Whole().Type();
  auto* whole = static_cast<std::byte*>(_proxy ? _proxy->instance : _adaptor.Instance());
  // With the type of the call before, the wanted part lies at the same distance: if it was 16
  // bytes into the whole, it is now, too. That saves the cast.
  if (type == shortcut.from) [[likely]] {
    _instance = whole + shortcut.offset;
    return;
  }
  _instance = type->Cast(whole, as);
  if (!_instance) Engine::Detail::ThrowInvalidCast(Whole(), as);
  // Every object of a C++ class has its parts at the same offsets. Those of a hot instance are
  // separate objects, at another distance each time, so nothing is kept for them.
  if (type->native) shortcut = {type, static_cast<std::byte*>(_instance) - whole};
}

// Has to run before the method is called, as the native functions expect the plan in
// `nativeContext`. That is null when the host has no method, which `ConstructObject` allows for,
// and the struct functions don't use it.
void BindCall(Runtime& runtime, Method& method, const Binding& binding) {
  Plan* plan = nullptr;
  if (binding.method && *binding.method) plan = &runtime.Part<Plans>().Add(MakePlan(runtime, method, binding));
  method.nativeContext = plan;
  // The order counts. The short ways come before the general ones, which would throw for destroyed
  // objects. A method with nothing behind it gets `CallNothing`, so the error comes when it is
  // called and not when it is bound.
  if (binding.role == Role::Equals) method.native = Native<StructEquals>.function;
  else if (binding.role == Role::HashCode) method.native = Native<StructHashCode>.function;
  else if (binding.role == Role::Construct && !method.owner->IsValueType()) method.native = &Settling<&ConstructObject>;
  else if (!plan) method.native = &CallNothing;
  else if (const NativeFunction shortWay = FindShortWay(binding.method)) method.native = shortWay;
  else if (!IsAllPlain(*plan)) method.native = &Settling<&CallConverting>;
  else method.native = plan->givesText || CountTexts(*plan) ? &CallPlainly<true> : &CallPlainly<false>;
}

// Also reaches methods that are bound already. The address of `method` is kept, so the entry has
// to last as long as the runtime's plans.
void Border::Redirect(const MethodInfo& method, Redirection handler) {
  _runtime.Part<Plans>().Redirect(method, std::move(handler));
}

}  // namespace Engine::Hot
