#pragma once

#include "host/net/download/files/file_section.h"
#include "host/net/download/wanted_range.h"

namespace Pivra::Impl::DL::Default {

/// One version of a file on a server, as the answer to a HEAD request describes it.
///
///     auto file = RemoteFile::Of(probe->Head());
///     auto request = WebRequest::For(file.RequestFor(url, section));
struct RemoteFile {
  static RemoteFile Of(const Engine::HttpHead& probe);

  WantedRange MissingOf(const FileSection& section) const;
  /// The request for what is missing of the section.
  Engine::HttpRequest RequestFor(Engine::Text url, const FileSection& section) const;

  Engine::Text version;  ///< Its entity tag; without one its date; without that its length.
  int64_t length = -1;   ///< -1 when the server doesn't say.
  bool resumable = false;
};

}  // namespace Pivra::Impl::DL::Default
