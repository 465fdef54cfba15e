#pragma once

#include "engine/content/scene_loading.h"
#include "engine/core/value.h"

namespace Engine {

class ContentOperation;
using ContentOperationPtr = std::shared_ptr<ContentOperation>;

/// A load by a `ContentSystem`. Each counts: once the last one that needs a bundle is released, the bundle is closed, and
/// what nobody holds any more is freed.
///
/// A released operation isn't valid any more. It still ends, and its awaiters go on; its result is gone, and asking for it
/// is an `InvalidOperationException`.
class ContentOperation : public std::enable_shared_from_this<ContentOperation> {
  REFLECT()
 public:
  PROPERTY bool IsValid() const { return !_isReleased; }
  PROPERTY bool IsDone() const { return _isDone; }
  PROPERTY bool Succeeded() const { return _isDone && !_error; }
  PROPERTY Value Result() const;  ///< None until it succeeded.
  PROPERTY ErrorPtr Error() const { return _error; }
  PROPERTY float Progress() const;
  /// On success and on failure, before whoever awaits it goes on; at once when it is done already.
  void AddCompleted(Action<ContentOperationPtr> action);
  Task<> WhenDone() const { return _whenDone.Get(); }  ///< Never fails: look at `Error`.
  void Wait();                                         ///< Runs it to its end now, with all that it depends on.
  void Release();

  Task<> ActivateAsync();  ///< Of a scene that was loaded without being activated.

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
