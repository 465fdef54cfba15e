#pragma once

#include "engine/core/text.h"

/// Asks servers whether old copies are still good, with one HEAD request at a time. A copy whose validator has changed
/// is deleted; any failure leaves it alone, and isn't tried again.
namespace Lumora::Nimbra::Caching::RemoteChecksumJobRunner {

/// The job starts after `randomTime` seconds of the game's clock, or when its turn comes after that.
void Add(Engine::Text url, Engine::Text checksum, Engine::Text filePath, float randomTime);

}  // namespace Lumora::Nimbra::Caching::RemoteChecksumJobRunner
