#pragma once

#include "host/net/download/web/web_request_download_detail.h"

namespace Pivra::Impl::DL::Default {

/// Stands behind `DL::DownloadFile`. It checks nothing: whatever is wrong is the download's own error.
class DownloadProviderComplex : public DL::IDownloadProviderComplex {
  REFLECT()
 public:
  DL::IDownloadDetailPtr DownloadComplex(const Engine::Text& url, const Engine::Text& destPath,
                                         const DL::ComplexDownloadOptionsPtr& options) override {
    auto detail = std::make_shared<WebRequestDownloadDetail>(url, destPath, options);
    detail->Start();
    return detail;
  }
};

}  // namespace Pivra::Impl::DL::Default
