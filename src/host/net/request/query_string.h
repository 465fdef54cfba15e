#pragma once

#include "host/services/request/request.h"

namespace Pivra::Impl::Request::Default {

/// Adds the pairs to an address's query, in their order. Reserved characters such as "&" and "=" stay as they are in
/// keys and values: servers rely on it.
///
///     WithQuery("https://host/find?a=1#top", pairs);     // "https://host/find?a=1&b=x%20y#top"
Engine::Text WithQuery(const Engine::Text& url, const ::Pivra::Request::Pairs& query);

}  // namespace Pivra::Impl::Request::Default
