#pragma once

#include "engine/files/stream.h"

/// Addresses of what lies on the device: "file://…", and "jar:file:///…/base.apk!/assets/…" for an entry of a package.
namespace Engine::LocalUrl {

bool Is(std::string_view url);

// These two throw a `FileNotFoundException` when there is no such thing.
void Read(std::string_view url, const Receiver& receive);
/// Opens it to be read from anywhere. Gives none for an entry that is compressed.
StreamPtr Open(std::string_view url);

}  // namespace Engine::LocalUrl
