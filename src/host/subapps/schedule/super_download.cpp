#include "host/subapps/schedule/super_download.h"

namespace App::Main {

using namespace Engine;

Text SubAppSuperDownloadException::Message() const {
  return fmt::format("{}\n{}", Value(_type).ToText(), ErrorOf::Message());
}

}  // namespace App::Main
