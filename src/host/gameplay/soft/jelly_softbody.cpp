/*
 * The component picks one of two solvers when it is created and passes its settings and bones on
 * to it. Depending on the update mode, a step comes from the physics update, the late update or an
 * outside caller.
 */
#include "host/gameplay/soft/jelly_softbody.h"

#include "engine/core/console.h"
#include "host/gameplay/soft/jelly_bones.h"

namespace Lumora::Nimbra::Softbody {

using namespace Engine;

void JellySoftbody::OnCreate() {
  if (_codeMode == CodeMode::Plain) _softbody = std::make_shared<JellySoftbodyPlain>();
  if (_codeMode == CodeMode::Jobs) _softbody = std::make_shared<JellySoftbodyJobs>();
  // The solver is woken before it gets the properties.
  if (_softbody) _softbody->OnAwake();
  ApplyProperties();
}

void JellySoftbody::OnFixedUpdate() {
  if (_updateMode == UpdateMode::PhysicsStep) UpdateSoftbody();
}

void JellySoftbody::OnLateUpdate() {
  if (_updateMode == UpdateMode::AfterUpdate) UpdateSoftbody();
}

void JellySoftbody::OnDestroy() {
  if (_softbody) _softbody->OnDispose();
}

void JellySoftbody::UpdateSoftbody() {
  if (_isSimulation && _renderer && _bones && _softbody) _softbody->OnUpdate(GetTransform(), _bones, _renderer);
}

void JellySoftbody::ResumeOriginal() {
  // Works while the simulation is stopped too; if it is running, the next step moves the bones
  // again.
  if (_renderer && _bones && _softbody) _softbody->ResumeOriginal(_bones);
}

void JellySoftbody::ApplyProperties() {
  if (_softbody) _softbody->ApplyProperties(GetTransform(), _bones, _global, _customs);
}

void JellySoftbody::FillBones() {
  // Replaces only the list. The springs still belong to the former bones until `ApplyProperties`
  // runs.
  if (_renderer) _bones = _renderer->Bones();
  else Console::Error("请先设置Skinned Mesh Renderer对象");
}

}  // namespace Lumora::Nimbra::Softbody
