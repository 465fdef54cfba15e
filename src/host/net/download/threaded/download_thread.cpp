#include "host/net/download/threaded/download_thread.h"

#include <thread>

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

using Asking = DownloadThread::Asking;
using Body = DownloadThread::Body;

/// Gives 0 at the end of the body, and also when the connection has broken.
size_t ReadBlock(HttpResponse& response, std::span<uint8_t> buffer) {
  try {
    return response.Read(buffer);
  } catch (const HttpRequestException&) {
    return 0;
  }
}

Body CopyBody(const DownloadThread& job, HttpResponse& response) {
  std::vector<uint8_t> buffer(std::max(job.bufferSize, 1));
  for (int64_t copied = 0;;) {
    job.tokens->ResetTimeout();
    const auto block = std::span(buffer).first(ReadBlock(response, buffer));
    job.tokens->ThrowIfCancellationRequested();
    if (block.empty()) return copied == job.wanted.Length() ? Body::Whole : Body::Short;
    if (std::ssize(block) > job.wanted.Length() - copied) return Body::TooLong;
    job.write(job.wanted.first + copied, block);
    copied += std::ssize(block);
  }
}

Body DownloadInRealThread(const DownloadThread& job, const HttpRequest& request) {
  const HttpResponsePtr response = job.http->Send(request, HttpClient::Completion::Headers, job.stop).Result();
  const int32_t status = response->Head().status;
  if (status != 206 && (status != 200 || job.asking == Asking::Section)) throw RefusedRequest(status);
  if (!job.wanted.IsAnsweredBy(response->Head())) return Body::Short;
  const auto unblocking = job.stop.Register([response] { response->Dispose(); });
  return CopyBody(job, *response);
}

}  // namespace

Task<Body> DownloadThread::StartDownload(Task<> before) const {
  HttpRequest request(HttpMethod::Get, url);
  if (asking != Asking::Everything) wanted.AskIn(request);
  TaskSource<Body> end;
  std::thread([job = *this, request, before, end] {
    try {
      before.Wait();
      end.SetResult(DownloadInRealThread(job, request));
    } catch (...) {
      end.SetError(CurrentError());
    }
  }).detach();
  return end.Get();
}

}  // namespace Pivra::Impl::DL::Default
