#pragma once

#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

class DownloadStatistics : public DL::IDownloadStatistics {
  REFLECT()
 public:
  using DataTrafficEvent = Engine::Event<int32_t>;

  PROPERTY static std::shared_ptr<DownloadStatistics> Ins();
  DataTrafficEvent& OnDataTraffic() override { return _onDataTraffic; }

 private:
  DownloadStatistics() = default;
  DataTrafficEvent _onDataTraffic;
};

/// Reports bytes that have arrived to `DL::Statistics`, if there is one, on the calling thread. A listener's error is
/// logged.
void ReportTraffic(int64_t bytes);

}  // namespace Pivra::Impl::DL::Default
