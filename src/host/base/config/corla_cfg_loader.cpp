/*
 * Opens the app package as a zip and decodes one fixed entry to text; without that entry the
 * result is a default Text, not an exception.
 */
#include "host/base/config/corla_cfg_loader.h"

#include "engine/application/app.h"
#include "engine/core/unicode.h"
#include "engine/files/zip_reader.h"

namespace Lumora::Corla {

using namespace Engine;

Text DefaultCorlaCfgLoader::Load() {
  const ZipReader package(App::DataPath());
  const int64_t entry = package.Find("assets/bin/resources/corla.cfg");
  return entry < 0 ? Text() : Unicode::Decode(ViewOf(package.Read(static_cast<size_t>(entry))));
}

}  // namespace Lumora::Corla
