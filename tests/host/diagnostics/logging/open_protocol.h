#pragma once

#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

/// What the uploader looks for in the product layer.
struct OpenProtocol {
  REFLECT()
  static inline std::shared_ptr<Pivra::Log::ILogger> _logger;
};

}  // namespace Lumora::Nimbra::Product
