/*
 * Pairs tasks and cancellation tokens with twins across the border. For a hot task the host's twin
 * waits in `Waits` under a number until hot code calls `Finish` with it; for a host's task a
 * continuation calls `Follow` on the hot twin. Tokens are tied through link objects, which pass a
 * cancellation on in either direction. Twins are found again through `Proxies`, and entries are
 * made before the other side is told to watch, since it may answer at once.
 */
#include <map>
#include <unordered_set>

#include "engine/hot/border/crossing.h"
#include "engine/tasks/cancellation.h"

/// Tasks and cancellation tokens. Each gets a twin on the other side, which ends inside the call that ends the first.
namespace Engine::Hot {
namespace {

constexpr std::string_view kTasks = "Border.Tasks";
constexpr std::string_view kTasksOf = "Border.Tasks`1";
constexpr std::string_view kLink = "Border.TokenLink";

TaskState& StateOf(const Value& task) { return task.As<Task<>>().State(); }

/// Without an error it succeeds.
void End(const Value& task, ErrorPtr error) {
  // Only the first to claim a task ends it. A later end, such as the domain's disposal after the
  // host has finished the task, does nothing.
  if (TaskState& state = StateOf(task); state.Claim()) state.Finish(std::move(error));
}

/// What the host waits for in a domain, and what the domain waits for in the host.
struct Waits {
  explicit Waits(Runtime&) {}
  // Whoever in the host still waits for a hot task gets an error instead of waiting forever.
  ~Waits() {
    for (const auto& [number, task] : tasks)
      End(task, ObjectDisposedException("The domain has been disposed before its task ended.").Share());
  }

  // Hot code knows a host's twin only by its number, so it holds no pointer into the host. Numbers
  // start at 1 and aren't used twice.
  std::map<int64_t, Value> tasks;
  int64_t lastNumber = 0;
  /// Keeps the hot twins of the host's tasks, which keep those tasks. The tasks themselves don't keep their twins, or
  /// one that never ends would outlive the domain.
  std::unordered_set<std::shared_ptr<Proxy>> twins;
  // Registrations by the proxy of their link. Each is erased when its token fires.
  std::unordered_map<const Proxy*, CancelToken::Registration> tokens;
};

/// For the host's callbacks: runs `work(thread, object)` unless the domain has gone.
template <class Work>
void VisitIfAlive(const std::weak_ptr<Runtime>& domain, const Proxy& proxy, const Work& work) {
  // The callback holds the domain only weakly. Disposal can still come between the check and the
  // visit, so that error is swallowed if the domain is gone by then, and passed on if it came from
  // something else.
  const std::shared_ptr<Runtime> runtime = domain.lock();
  if (!runtime || runtime->isDisposed) return;
  try {
    Visit(*runtime, [&](Thread& thread) { work(thread, runtime->heap->ObjectOf(proxy)); });
  } catch (const ObjectDisposedException&) {
    if (!runtime->isDisposed) throw;
  }
}

void StoreResult(Thread& thread, Object& task, const Value& twin) {
  const TaskInfo& info = *twin.Type()->task;
  if (!info.result) return;
  // The task may be of a derived class, so its result type is taken from the generic base.
  Class* typed = StandardBase(*task.type, "System.Threading.Tasks.Task`1");
  if (!typed)
    throw InvalidCastException(fmt::format("The task has no result, so it is no {}.", twin.Type()->FullName()));
  const Scratch result(thread, *typed->arguments[0]);
  Invoke(thread, Glue(thread.runtime, kTasksOf, "Read", typed->arguments), &task, result.Place());
  // Only stores the result; the task still has to be ended by `End`.
  info.store(StateOf(twin), thread.runtime.border->ToValue(thread, *typed->arguments[0], result.Place(), info.result));
}

void Finish(Thread& thread, int64_t number, Object* task, Object* exception) {
  Runtime& runtime = thread.runtime;
  auto& waiting = runtime.Part<Waits>().tasks;
  // A copy, because the entry is erased before the twin ends.
  const Value twin = waiting.at(number);
  ErrorPtr error;
  // If the result can't be converted, the twin fails with that error. Letting it escape would
  // leave the host waiting.
  try {
    if (exception) error = runtime.border->ToHost(thread, *exception);
    else StoreResult(thread, *task, twin);
  } catch (const Thrown& thrown) {
    error = runtime.border->ToHost(thread, *thrown.exception);
  } catch (const Exception& failure) {
    error = failure.Share();
  }
  waiting.erase(number);
  // Ending the twin can run the host's continuations, so it happens outside the domain and after
  // all bookkeeping here is done.
  InHost(thread, [&] { End(twin, std::move(error)); });
}

/// Ends the hot twin of a task that has ended.
void Follow(Thread& thread, Object* twin, const TaskInfo& info, const TaskState& state) {
  Runtime& runtime = thread.runtime;
  auto fail = [&](Object* exception) { Invoke(thread, Glue(runtime, kTasks, "Fail"), twin, exception); };
  if (state.Error()) return fail(runtime.border->ToHot(thread, state.Error()));
  if (!info.result) return Invoke(thread, Glue(runtime, kTasks, "Succeed"), twin);
  Class& type = *twin->type->arguments[0];
  const Scratch result(thread, type);
  // As in `Finish`, a result that can't be brought over makes the twin fail rather than never end.
  try {
    ImportResult(thread, type, info.load(state), result.Place(), SharingOf(*info.result));
  } catch (const Thrown& thrown) {
    return fail(thrown.exception);
  } catch (const Exception& failure) {
    return fail(runtime.border->ToHot(thread, failure.Share()));
  }
  Invoke(thread, Glue(runtime, kTasksOf, "Succeed", {&type}), twin, result.Place());
}

void CancelInHost(Thread& thread, Object* link) {
  // Holds only for links made by `ExportToken`, which puts the source into `kept`. The local
  // pointer keeps the source while its callbacks run in the host.
  const auto source = std::static_pointer_cast<CancelSource>(Proxy::Of(*thread.runtime.heap, *link)->kept);
  InHost(thread, [&] { source->Cancel(); });
}

const Natives tasks(kTasks, {{"Finish", Native<Finish>}});
const Natives links(kLink, {{"CancelInHost", Native<CancelInHost>}});

template <class... T>
const TypeInfo& TaskTypeAmong(const TypeInfo& result) {
  for (const TypeInfo* type : {&TypeOf<Task<T>>()...}) {
    if (type->task->result->type == &result) return *type;
  }
  // Results outside the list travel in a task of `Value`. Asked for int32_t this returns
  // `Task<int32_t>`, for a container `Task<Value>`.
  return TypeOf<Task<Value>>();
}

Object* NewLink(Runtime& runtime) { return runtime.heap->New(runtime.loader->Library(kLink)); }

Object* LinkTo(Thread& thread, const CancelToken& token) {
  Runtime& runtime = thread.runtime;
  Proxies& proxies = runtime.Part<Proxies>();
  const Value value = token;
  // One token has one link in a domain, so it is registered only once.
  if (Object *known = proxies.Find(token.Identity(), [&](Proxy& proxy, Object&) { return proxy.value == value; }))
    return known;
  const Rooted link(thread, NewLink(runtime));
  Invoke(thread, Glue(runtime, kLink, "Follow"), link.Get());
  const std::shared_ptr<Proxy> proxy = proxies.Attach(*link, value, token.Identity());
  auto& waiting = runtime.Part<Waits>().tokens;
  // The place is made before registering, because a token that is already cancelled may fire
  // within `Register`. The callback then erases the entry, and the lookup afterwards finds none
  // and drops the registration instead of storing it for good.
  waiting.try_emplace(proxy.get());
  CancelToken::Registration registration = token.Register([domain = runtime.weak_from_this(), proxy] {
    VisitIfAlive(domain, *proxy, [&](Thread& visitor, Object* fired) {
      visitor.runtime.Part<Waits>().tokens.erase(proxy.get());
      Invoke(visitor, Glue(visitor.runtime, kLink, "Fire"), fired);
    });
  });
  if (auto entry = waiting.find(proxy.get()); entry != waiting.end()) entry->second = std::move(registration);
  return link.Get();
}

}  // namespace

const TypeInfo& TaskTypeFor(const TypeInfo* result) {
  return result ? TaskTypeAmong<bool, int32_t, int64_t, float, double, Text>(*result) : TypeOf<Task<>>();
}

Value ExportTask(Thread& thread, Object& task, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  const bool asksForResult = wanted && wanted->type->task && wanted->type->task->result;
  const Proxy* proxy = Proxy::Of(*runtime.heap, task);
  // An earlier twin serves unless a result of another type is asked for.
  if (proxy && (!asksForResult || proxy->value.Type() == wanted->type)) return proxy->value;

  Class* typed = StandardBase(*task.type, "System.Threading.Tasks.Task`1");
  // A wanted type with a result wins. Otherwise the hot task's own result type decides, and a task
  // without a result becomes a `Task<>`.
  const TypeInfo& type = asksForResult ? *wanted->type : typed ? runtime.border->TypeOf(*typed) : TaskTypeFor(nullptr);
  const Value twin = type.task->make();
  // Under the state's address `ImportTask` finds the hot task again when the twin comes back. A
  // task that has a peer already keeps it, so a second twin for another result type isn't
  // recorded.
  if (task.type->origin == Origin::Library && !runtime.heap->PeerOf(task))
    runtime.Part<Proxies>().Attach(task, twin, &StateOf(twin));
  Waits& waits = runtime.Part<Waits>();
  const int64_t number = ++waits.lastNumber;
  // Must come before `Watch`: for a task that has already ended, `Finish` may be called inside it
  // and looks the number up.
  waits.tasks.emplace(number, twin);
  Invoke(thread, Glue(runtime, kTasks, "Watch"), &task, number);
  return twin;
}

Object* ImportTask(Thread& thread, const Value& task) {
  Runtime& runtime = thread.runtime;
  const TaskInfo& info = *task.Type()->task;
  const TaskState& state = StateOf(task);
  Class& type = runtime.border->ClassOf(*task.Type());
  Proxies& proxies = runtime.Part<Proxies>();
  // Several hot objects can share one state, so the one taken must fit the type under which the
  // task is passed now.
  auto fits = [&](Proxy& proxy, Object& twin) { return proxy.value.Type() == task.Type() || type.Accepts(*twin.type); };
  if (Object* known = proxies.Find(&state, fits)) return known;

  const Rooted twin(
      thread, Invoke<Object*>(thread, Glue(runtime, info.result ? kTasksOf : kTasks, "Begin", type.arguments)));
  // The set has the strong reference and the continuation a weak one. When the domain drops its
  // set, a task that never ends no longer holds the twin.
  const std::weak_ptr<Proxy> waiting = *runtime.Part<Waits>().twins.insert(proxies.Attach(*twin, task, &state)).first;
  task.As<Task<>>().Then([domain = runtime.weak_from_this(), waiting, &info, &state] {
    // This pointer keeps the proxy, and through its value the task, after the set has let go of
    // it. `Follow` still reads the task's state then.
    const std::shared_ptr<Proxy> proxy = waiting.lock();
    if (!proxy) return;
    VisitIfAlive(domain, *proxy, [&](Thread& visitor, Object* ended) {
      visitor.runtime.Part<Waits>().twins.erase(proxy);
      Follow(visitor, ended, info, state);
    });
  });
  return twin.Get();
}

Value ExportToken(Thread& thread, const void* place) {
  Runtime& runtime = thread.runtime;
  Object* const source = *static_cast<Object* const*>(place);
  // A default token has no source and can never be cancelled.
  if (!source) return CancelToken();
  const Rooted kept(thread, source);  // a token is nothing but its source
  // A source that is linked already, from either side, gives back the token it was linked with.
  if (Object* known = Invoke<Object*>(thread, Glue(runtime, kLink, "Of"), source))
    return Proxy::Of(*runtime.heap, *known)->value;
  const auto twin = std::make_shared<CancelSource>();
  Object* link = NewLink(runtime);
  // The link's proxy owns the new source, which `CancelInHost` takes from there when the hot
  // source is cancelled.
  runtime.Part<Proxies>().Attach(*link, twin->Token(), twin->Token().Identity())->kept = twin;
  Invoke(thread, Glue(runtime, kLink, "Lead"), link, source);
  return twin->Token();
}

void ImportToken(Thread& thread, const Value& token, void* place) {
  // For a token that can't be cancelled `place` isn't written, so it must already hold an empty
  // token, as a new object's field does.
  if (const auto given = token.As<CancelToken>(); given.CanBeCanceled())
    Invoke(thread, Glue(thread.runtime, kLink, "Read"), LinkTo(thread, given), place);
}

}  // namespace Engine::Hot
