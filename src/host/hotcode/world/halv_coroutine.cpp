#include "host/hotcode/world/halv_coroutine.h"

#include "engine/core/console.h"
#include "engine/core/stand_in.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/world/take_out.h"
#include "host/hotcode/world/time_handlers.h"

namespace Brannock {

using Engine::RoutinePtr;
using Engine::Value;

struct HalvCoroutine::Routine : CoroutineID {
  Routine(Value refObj, RoutinePtr routine) : CoroutineID(std::move(refObj)), steps(std::move(routine)) {}

  /// A hot object may keep this, so it must not keep that object in turn once the routine is over.
  void LetGo() {
    _refObj = nullptr;
    steps = nullptr;
    wait = nullptr;
  }

  RoutinePtr steps;
  IYielderPtr wait;
};

/// What the frame loop is bound to: it ends with this object.
class HalvCoroutine::Routines : public SObjectInternal {
 public:
  using List = std::vector<std::shared_ptr<Routine>>;

  ~Routines() override { LetGo(); }

  // A routine may do anything meanwhile, so the walk goes by index and holds what it steps.
  void Run(float t) {
    const std::vector<CoroutineIDPtr> queued = std::exchange(toRemove, {});
    for (List* list : {&active, &toAdd}) {
      for (const auto& removed : TakeOut(*list, queued)) removed->LetGo();
    }
    for (size_t i = 0; i < active.size(); ++i) {
      const std::shared_ptr<Routine> routine = active[i];
      if (!Step(*routine, t)) toRemove.push_back(routine);
    }
    for (auto& added : std::exchange(toAdd, {})) active.push_back(std::move(added));
  }

  List active, toAdd;  ///< In the order of their adding.
  std::vector<CoroutineIDPtr> toRemove;

 protected:
  void OnDispose() override { LetGo(); }

 private:
  /// False when the routine is over.
  static bool Step(Routine& routine, float t) {
    const Value refObj = routine.RefObj();
    if (!HalvUtil::CheckSObject(refObj) || HalvUtil::CheckObjectDestroyed(refObj)) return false;
    const RoutinePtr steps = routine.steps;
    if (!Engine::IsAlive(steps)) return false;
    if (CheckNeedsWait(routine.wait, t)) return true;
    routine.wait = nullptr;  // another routine may have it by now
    if (!steps->MoveNext()) return false;
    routine.wait = CoroutineResultConverter::ConvertResult(steps->Current());
    return true;
  }

  void LetGo() {
    for (List* list : {&active, &toAdd}) {
      for (const auto& routine : std::exchange(*list, {})) routine->LetGo();
    }
  }
};

HalvCoroutine::HalvCoroutine(const std::shared_ptr<HalvTime>& time) {
  auto routines = std::make_shared<Routines>();
  _routines = routines;
  const std::shared_ptr<SObjectInternal> owner = routines;
  const ITimeHandlerPtr loop = time->AddFrameLoop(owner, {std::move(routines), &Routines::Run});
  std::static_pointer_cast<HalvTimeHandlerBase>(loop)->__hidden__ = true;
}

CoroutineIDPtr HalvCoroutine::Add(const Value& refObj, const RoutinePtr& coroutine) {
  if (!coroutine) throw Engine::ArgumentNullException("coroutine");
  CheckObj(refObj);
  auto routine = std::make_shared<Routine>(refObj, coroutine);
  if (const auto routines = _routines.lock()) routines->toAdd.push_back(routine);
  return routine;
}

void HalvCoroutine::Remove(const CoroutineIDPtr& id) {
  if (const auto routines = _routines.lock(); routines && id) routines->toRemove.push_back(id);
}

void HalvCoroutine::RemoveAll(const Value& refObj) {
  const auto routines = _routines.lock();
  if (!routines || refObj.IsNone()) return;
  for (const auto& routine : routines->active) {
    if (routine->RefObj() == refObj) routines->toRemove.push_back(routine);
  }
}

void HalvCoroutine::Run(float t) {
  if (const auto routines = _routines.lock()) routines->Run(t);
}

bool HalvCoroutine::CheckNeedsWait(const IYielderPtr& o, float t) {
  if (!o) return false;
  o->Process(t);
  return o->KeepWaiting();
}

void HalvCoroutine::CheckObj(const Value& o) {
  if (!HalvUtil::CheckSObject(o))
    Engine::Console::Error("传入不支持的refObj,当前针对HalvCoroutine的操作即将被移除释放");
}

void HalvCoroutine::OnDispose() {
  if (const auto routines = _routines.lock()) routines->Dispose();
}

}  // namespace Brannock
