/*
 * Builds an address from a URL and a list of pairs, and puts the new query before any fragment.
 */
#include "host/net/request/query_string.h"

#include "engine/web/url.h"

namespace Pivra::Impl::Request::Default {

using namespace Engine;

Text WithQuery(const Text& url, const ::Pivra::Request::Pairs& query) {
  if (!query || query->IsEmpty()) return url;
  // Without a "#", `find` gives the largest number; the minimum makes that the length, so the
  // whole address is kept.
  const size_t fragment = std::min(url.View().find('#'), url.Length());  // what follows it is never sent
  std::string combined(url.View().substr(0, fragment));
  char separator = combined.find('?') == combined.npos ? '?' : '&';
  for (const auto& [key, value] : *query) {
    combined += std::exchange(separator, '&');
    combined += Url::Escape(key, Url::kReserved) + '=' + Url::Escape(value, Url::kReserved);
  }
  return combined.append(url.View().substr(fragment));
}

}  // namespace Pivra::Impl::Request::Default
