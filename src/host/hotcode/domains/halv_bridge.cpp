#include "host/hotcode/domains/halv_bridge.h"

#include "host/hotcode/domains/contract.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/services/log/log.h"

namespace Brannock::Bridging {

using namespace Engine;
using Pivra::Cast;
using Pivra::Log;

namespace {

Delegate<Value()>& SceneSource() {
  static Delegate<Value()> source;
  return source;
}

}  // namespace

Value HalvBridge::CurrentScene() { return SceneSource() ? SceneSource()() : Value(); }
void HalvBridge::SetSceneSource(Delegate<Value()> source) { SceneSource() = std::move(source); }

void HalvBridge::ConnectToTunnel() {
  const ITypeShellPtr tunnel = _domain->GetType(HalvUtil::GetClassFullName("HalvTunnel"));
  if (tunnel) _tunnelSetter = Contract::FindStatic(tunnel, "SetBridge", 1, false);
  else Log::Error("无法接通联通Halv的桥隧系统！0");
  if (_tunnelSetter) _domain->Raw()->Invoke(*_tunnelSetter, {}, {shared_from_this()});
  else Log::Error("无法接通联通Halv的桥隧系统！1");
}

void HalvBridge::Dispose() {
  if (const MethodInfo* setter = std::exchange(_tunnelSetter, nullptr)) _domain->Raw()->Invoke(*setter, {}, {Value()});
  Cast::Kill(std::exchange(_caster, nullptr));
}

}  // namespace Brannock::Bridging
