/*
 * Creates the shared statistics object on first use, and sends byte counts to whichever one
 * `DL::Statistics` gives.
 */
#include "host/net/download/download_statistics.h"

#include <limits>

namespace Pivra::Impl::DL::Default {

std::shared_ptr<DownloadStatistics> DownloadStatistics::Ins() {
  static auto& instance = *new std::shared_ptr<DownloadStatistics>(new DownloadStatistics());
  return instance;
}

void ReportTraffic(int64_t bytes) {
  auto statistics = DL::Statistics();
  if (!statistics) return;
  do {
    // The event takes an `int32_t`, so larger counts are split: 3,000,000,000 bytes become
    // 2,147,483,647 and 852,516,353.
    const auto portion = static_cast<int32_t>(std::min<int64_t>(bytes, std::numeric_limits<int32_t>::max()));
    Engine::Guarded([&] { statistics->OnDataTraffic()(portion); });
    bytes -= portion;
  } while (bytes > 0);
}

}  // namespace Pivra::Impl::DL::Default
