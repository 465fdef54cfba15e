#pragma once

#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::StoryPlus {

/// Lessons have their titles in Chinese, and for all other languages in another form.
inline bool IsChinese() {
  const auto info = Pivra::Sys::Info();
  return info && info->Language() == "zh";
}

}  // namespace Lumora::Nimbra::StoryPlus
