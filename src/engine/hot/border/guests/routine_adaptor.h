#pragma once

#include "engine/hot/adaptor.h"
#include "engine/scene/routine.h"

namespace Engine::Hot {

/// Lets the engine run hot iterators, until the host registers an adaptor of its own for them.
class RoutineAdaptor final : public Adaptor, public IRoutine {
 public:
  bool MoveNext() override { return Ask<bool>("MoveNext"); }
  Value Current() const override { return Ask<Value>("get_Current"); }
};

}  // namespace Engine::Hot
