#pragma once

#include "host/services/sys/sys.h"

/// Short questions to `Sys`, as the host's own services ask them. While the module is missing, each is answered with
/// no, none, or the poorest.
namespace Pivra::Device {

bool IsDebugBuild();
bool IsReleaseDebug();
bool IsAndroidPlatform();  ///< Which means that the app's assets lie inside its package.
bool HasFreeDiskSpace();
Sys::NetworkInfoValue NetworkInfo();
Sys::PerfLevel IO();
Sys::PerfLevel Overall();
Engine::Text Language();

inline std::shared_ptr<Sys::IInfo> Info() { return Sys::Info(); }

}  // namespace Pivra::Device
