#pragma once

#include "engine/hot/adaptor.h"
#include "engine/scene/routine.h"

namespace Engine::Hot {

/// Lets the engine run hot iterators, until the host registers an adaptor of its own for them.
class RoutineAdaptor final : public Adaptor, public IRoutine {
 public:
  bool MoveNext() override { return _moveNext(); }
  Value Current() const override { return _current(); }

 private:
  Bound<bool()> _moveNext{*this, "MoveNext"};
  Bound<Value()> _current{*this, "get_Current"};
};

}  // namespace Engine::Hot
