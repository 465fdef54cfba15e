#pragma once

#include "engine/files/stream.h"

/// Addresses of what lies on the device: "file://…", and "jar:file:///…/base.apk!/assets/…" for an entry of a package.
namespace Engine::LocalUrl {

bool Is(std::string_view url);
void Read(std::string_view url, const Receiver& receive);  ///< `FileNotFoundException` when there is no such thing.

}  // namespace Engine::LocalUrl
