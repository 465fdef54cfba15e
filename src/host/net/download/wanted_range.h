#pragma once

#include "engine/web/http.h"

namespace Pivra::Impl::DL::Default {

/// The bytes that a download asks for, and the resource that they belong to. Some servers ignore ranges, and a resource
/// may be replaced between two requests, so each answer is checked before any of it is written.
///
///     WantedRange wanted{stream.Length(), size - 1, size, eTag};
///     wanted.AskIn(request);
///     if (!wanted.IsAnsweredBy(head)) StartOver();
struct WantedRange {
  int64_t Length() const { return last - first + 1; }
  void AskIn(Engine::HttpRequest& request) const { request.SetRange(first, last, version); }
  /// Whether the body of this successful answer belongs at `first`. It may still be shorter or longer than was asked.
  bool IsAnsweredBy(const Engine::HttpHead& answer) const;

  int64_t first = 0;
  int64_t last = 0;      ///< Included.
  int64_t total = 0;     ///< The size of the whole resource,
  Engine::Text version;  ///< and its entity tag or what stands for one, as the probe gave them.
};

/// An entity tag without the mark of a weak one.
std::string_view BareTag(std::string_view eTag);

/// What stands for the entity tag where a server gives only a date: that, in seconds since 1970. None for other texts.
Engine::Text SecondsOf(std::string_view date);

}  // namespace Pivra::Impl::DL::Default
