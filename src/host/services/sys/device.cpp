/*
 * Passes each question to the service from `Sys::Info` or `Sys::Perf` through Ask, which takes the
 * service and a pointer to one of its const methods.
 */
#include "host/services/sys/device.h"

namespace Pivra {
namespace {

template <class Service, class T>
T Ask(const std::shared_ptr<Service>& service, T (Service::*question)() const) {
  // T() is false for a bool and the enumerator of value 0 for an enum, so Disconnected and Poor
  // must stay first in theirs.
  return service ? (*service.*question)() : T();
}

}  // namespace

bool Device::IsDebugBuild() { return Ask(Sys::Info(), &Sys::IInfo::IsDebugBuild); }
bool Device::IsReleaseDebug() { return Ask(Sys::Info(), &Sys::IInfo::IsReleaseDebug); }
bool Device::IsAndroidPlatform() { return Ask(Sys::Info(), &Sys::IInfo::IsAndroidPlatform); }
bool Device::HasFreeDiskSpace() { return Ask(Sys::Info(), &Sys::IInfo::HasFreeDiskSpace); }
Sys::NetworkInfoValue Device::NetworkInfo() { return Ask(Sys::Info(), &Sys::IInfo::NetworkInfo); }
Engine::Text Device::Language() { return Ask(Sys::Info(), &Sys::IInfo::Language); }

Sys::PerfLevel Device::IO() { return Ask(Sys::Perf(), &Sys::IPerf::IO); }
Sys::PerfLevel Device::Overall() { return Ask(Sys::Perf(), &Sys::IPerf::Overall); }

}  // namespace Pivra
