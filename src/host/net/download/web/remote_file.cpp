#include "host/net/download/web/remote_file.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

RemoteFile RemoteFile::Of(const HttpHead& probe) {
  RemoteFile file{probe.Header("ETag"), probe.ContentLength()};
  if (file.version.IsEmpty()) file.version = probe.Header("Last-Modified");
  if (file.version.IsEmpty()) file.version = std::to_string(file.length);
  file.resumable = file.length > 0 && probe.Header("Accept-Ranges").View().find("bytes") != std::string_view::npos;
  return file;
}

HttpRequest RemoteFile::RequestFor(Text url, const FileSection& section) const {
  HttpRequest request(HttpMethod::Get, std::move(url));
  if (!resumable) return request;
  // A date may be a condition, like a strong tag. A weak tag or a length would never match, and the server would send
  // the whole file.
  if (version.View().ends_with(" GMT")) request.AddHeader("If-Range", version);
  MissingOf(section).AskIn(request);
  return request;
}

WantedRange RemoteFile::MissingOf(const FileSection& section) const {
  return {section.Next(), section.Last(), length, version};
}

}  // namespace Pivra::Impl::DL::Default
