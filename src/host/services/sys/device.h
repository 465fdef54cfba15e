#pragma once

#include "host/services/sys/sys.h"

/// What the host's own services ask of `Sys`. They must work before anything is registered for it, and in tools that
/// register nothing: then the engine answers what it knows, and the rest is taken to be ordinary.
namespace Pivra::Device {

bool IsDebugBuild();
bool IsReleaseDebug();
bool IsAndroidPlatform();  ///< Which means that the app's assets lie inside its package.
bool HasFreeDiskSpace();
Sys::NetworkInfoValue NetworkInfo();
Sys::PerfLevel IO();
Sys::PerfLevel Overall();
Engine::Text Language();  ///< None when nobody knows.

/// `Sys::Info`, but without a complaint when there is no such module.
std::shared_ptr<Sys::IInfo> Info();

}  // namespace Pivra::Device
