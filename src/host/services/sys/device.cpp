#include "host/services/sys/device.h"

#include "engine/application/app.h"
#include "host/services/bootstrapper.h"

namespace Pivra {
namespace {

template <class T>
T Ask(T (Sys::IInfo::*question)() const, T otherwise) {
  auto info = Device::Info();
  return info ? (*info.*question)() : otherwise;
}

Sys::PerfLevel Level(Sys::PerfLevel (Sys::IPerf::*question)() const) {
  auto perf = Bootstrapper::Has("Sys") ? Sys::Perf() : nullptr;
  return perf ? (*perf.*question)() : Sys::PerfLevel::Average;
}

}  // namespace

std::shared_ptr<Sys::IInfo> Device::Info() { return Bootstrapper::Has("Sys") ? Sys::Info() : nullptr; }

bool Device::IsDebugBuild() { return Ask(&Sys::IInfo::IsDebugBuild, Engine::App::IsDebugBuild()); }
bool Device::IsReleaseDebug() { return Ask(&Sys::IInfo::IsReleaseDebug, false); }
bool Device::IsAndroidPlatform() { return Ask(&Sys::IInfo::IsAndroidPlatform, true); }
bool Device::HasFreeDiskSpace() { return Ask(&Sys::IInfo::HasFreeDiskSpace, true); }
Sys::NetworkInfoValue Device::NetworkInfo() { return Ask(&Sys::IInfo::NetworkInfo, Sys::NetworkInfoValue::Local); }

Engine::Text Device::Language() { return Ask(&Sys::IInfo::Language, Engine::Text()); }

Sys::PerfLevel Device::IO() { return Level(&Sys::IPerf::IO); }
Sys::PerfLevel Device::Overall() { return Level(&Sys::IPerf::Overall); }

}  // namespace Pivra
