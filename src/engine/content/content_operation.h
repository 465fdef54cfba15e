#pragma once

#include "engine/content/scene_loading.h"
#include "engine/core/value.h"

namespace Engine {

class ContentOperation;
using ContentOperationPtr = std::shared_ptr<ContentOperation>;

/// One load by a `ContentSystem`. Operations share bundles: when the last operation that needs a bundle is released,
/// the bundle is closed, and its assets that nobody uses are freed.
///
/// A released operation isn't valid any more. It still runs to its end, and those who await it go on, but asking for
/// its result throws `InvalidOperationException`.
class ContentOperation : public std::enable_shared_from_this<ContentOperation> {
  REFLECT()
 public:
  PROPERTY bool IsValid() const { return !_isReleased; }
  PROPERTY bool IsDone() const { return _isDone; }
  PROPERTY bool Succeeded() const { return _isDone && !_error; }
  PROPERTY Value Result() const;  ///< The loaded object, or none until the load has succeeded.
  PROPERTY ErrorPtr Error() const { return _error; }
  PROPERTY float Progress() const;
  /// Calls `action` when the load has succeeded or failed, before those who await it go on. When it has ended already,
  /// `action` is called at once.
  void AddCompleted(Action<ContentOperationPtr> action);
  /// Ends with the load. The task itself never fails; `Error` says what went wrong.
  Task<> WhenDone() const { return _whenDone.Get(); }
  void Wait();  ///< Blocks until this load, and all that it depends on, has ended.
  void Release();

  Task<> ActivateAsync();  ///< Activates a scene that was loaded with `activates` off.

 private:
  friend class ContentSystem;
  struct Work;
  void Complete(const Value& result, ErrorPtr error);

  std::shared_ptr<Work> _work;
  Value _result;
  ErrorPtr _error;
  Event<ContentOperationPtr> _completed;
  TaskSource<> _whenDone;
  bool _isDone = false;
  bool _isReleased = false;
};

}  // namespace Engine
