/*
 * Feeds engine frames into the clock. Updates go through every frame, while fixed and late steps
 * are skipped unless some node in the tree wants them.
 */
#include "host/hotcode/world/halv_time_instruct.h"

#include "engine/scene/frame.h"

namespace Brannock {

using Type = HalvTime::OperateType;

void HalvTimeInstruct::OnUpdate() { _time->Operate(Type::Update, Engine::Time::Delta()); }

void HalvTimeInstruct::OnFixedUpdate() {
  if (_time->FixedUpdateEnabled()) _time->Operate(Type::FixedUpdate, Engine::Time::FixedDelta());
}

void HalvTimeInstruct::OnLateUpdate() {
  if (_time->LateUpdateEnabled()) _time->Operate(Type::LateUpdate, Engine::Time::Delta());
}

}  // namespace Brannock
