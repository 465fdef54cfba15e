#pragma once

#include "engine/scene/routine.h"
#include "host/hotcode/domains/s_object.h"
#include "host/hotcode/world/coroutine_result.h"

namespace Brannock {

class HalvTime;

/// What `HalvCoroutine.Add` gives for a routine.
class CoroutineID {
  REFLECT()
 public:
  virtual ~CoroutineID() = default;
  MARK(name("refObj")) PROPERTY const Engine::Value& RefObj() const { return _refObj; }  ///< None when it is over.

 protected:
  HIDDEN explicit CoroutineID(Engine::Value refObj) : _refObj(std::move(refObj)) {}
  HIDDEN Engine::Value _refObj;
};
using CoroutineIDPtr = std::shared_ptr<CoroutineID>;

/// Steps routines in the time of a node: see `Coro` for an example. A routine takes its first step in the frame after it
/// was added, and ends with the object that it is bound to.
///
/// An error of a routine ends the step of the whole clock, and the next frame steps that routine again.
class HalvCoroutine : public SObjectInternal {
  REFLECT()
 public:
  explicit HalvCoroutine(const std::shared_ptr<HalvTime>& time);

  CoroutineIDPtr Add(const Engine::Value& refObj, const Engine::RoutinePtr& coroutine);
  // These take effect at the next step.
  void Remove(const CoroutineIDPtr& id);
  void RemoveAll(const Engine::Value& refObj);  ///< Without those that were added since the last step.

  void Run(float t);                                          ///< One step of all routines; the node calls this.
  static bool CheckNeedsWait(const IYielderPtr& o, float t);  ///< Advances a wait and tells whether it still holds.
  static void CheckObj(const Engine::Value& o);  ///< Logs an error unless a routine can be bound to that object.

 protected:
  void OnDispose() override;

 private:
  struct Routine;
  class Routines;
  std::weak_ptr<Routines> _routines;  ///< The node has them, so they go on without this object, and end with the node.
};

}  // namespace Brannock
