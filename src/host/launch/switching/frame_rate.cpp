/*
 * Gives 60 frames a second, except on iOS, where the device's overall performance level picks 30,
 * 60 or 120.
 */
#include "host/launch/switching/frame_rate.h"

#include "host/services/sys/sys.h"

namespace App::Main {

int32_t UsualFrameRate() {
  constexpr int32_t kUsual = 60;
  constexpr int32_t kOfIos[] = {30, 60, 120};  // by the device's performance
  const auto info = Pivra::Sys::Info();
  const auto performance = Pivra::Sys::Perf();
  if (!info || !performance || !info->IsIOSPlatform()) return kUsual;
  // The level must convert to 0, 1 or 2, the table's only indices.
  return kOfIos[static_cast<size_t>(performance->Overall())];
}

}  // namespace App::Main
