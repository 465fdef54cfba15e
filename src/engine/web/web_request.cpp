#include "engine/web/web_request.h"

#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/files/zip_reader.h"
#include "engine/tasks/workers.h"
#include "engine/web/http_get.h"

namespace Engine {
namespace {

constexpr std::string_view kFile = "file://";
constexpr std::string_view kPackage = "jar:file://";

/// Names stand in a URL as they are, but some callers write "#" as "%23".
std::string WithHashes(std::string_view path) {
  std::string plain(path);
  for (size_t at = 0; (at = plain.find("%23", at)) != plain.npos; ++at) plain.replace(at, 3, "#");
  return plain;
}

bool ReadFile(std::string_view path, Stream& body) {
  if (!Files::FileExists(path)) return false;
  Files::Open(path, Files::Mode::Existing, Files::Access::Read)->CopyTo(body);
  return true;
}

/// The path is "<package>!/<entry>". Both may hold a "!/" themselves, so the package is what exists.
bool ReadEntry(std::string_view path, Stream& body) {
  for (size_t at = path.find("!/"); at != path.npos; at = path.find("!/", at + 1)) {
    if (!Files::FileExists(path.substr(0, at))) continue;
    auto package = ZipReader::Shared(path.substr(0, at));
    int64_t entry = package->Find(path.substr(at + 2));
    if (entry < 0) continue;
    package->Extract(static_cast<size_t>(entry), body);
    return true;
  }
  return false;
}

}  // namespace

struct WebRequest::Transfer {
  void Run() {
    try {
      if (path == nullptr) {
        StreamPtr memory = OpenMemory();
        Fetch(*memory);
        memory->SetPosition(0);
        data = memory->ReadToEnd();
      } else {
        AtomicFile file(path);
        Fetch(file.Content());
        file.Commit();
      }
    } catch (...) {
      error = CurrentError()->Message();
    }
  }

  void Fetch(Stream& body) {
    auto read = url.View().starts_with(kPackage) ? &ReadEntry : url.View().starts_with(kFile) ? &ReadFile : nullptr;
    if (read) {
      std::string_view place = url.View().substr(url.View().find(kFile) + kFile.size());
      if (!read(place, body) && !read(WithHashes(place), body)) {
        throw FileNotFoundException(fmt::format("There is no {}", url), url);
      }
      received = body.Position();
      status = 200;
    } else {
      auto receive = [&](std::span<const uint8_t> piece) {
        body.Write(piece);
        received = body.Position();
      };
      status = HttpGet(url, receive, stop.Token());
      if (status / 100 != 2) throw IOException(fmt::format("The server answered with status {}", status));
      body.Flush();
    }
    stop.Token().ThrowIfCancellationRequested();
  }

  Text url;
  Text path;  // of the file that takes the answer, if any
  CancelSource stop;
  std::atomic<int64_t> received = 0;
  std::shared_ptr<AsyncOperation> operation;

  // Written by the worker before the operation is done, read by others after.
  int32_t status = 0;
  Text error;
  Bytes data;
};

std::shared_ptr<WebRequest> WebRequest::Get(Text url) {
  auto transfer = std::make_shared<Transfer>();
  transfer->url = std::move(url);
  return std::shared_ptr<WebRequest>(new WebRequest(std::move(transfer)));
}

void WebRequest::DownloadTo(Text path) {
  if (_transfer->operation) throw InvalidOperationException("The request has been sent.");
  _transfer->path = std::move(path);
}

std::shared_ptr<AsyncOperation> WebRequest::Send() {
  if (_transfer->operation) throw InvalidOperationException("The request has been sent.");
  TaskSource<> end;
  _transfer->operation = std::make_shared<AsyncOperation>(end.Get());
  Workers::Post([transfer = _transfer, end] {
    transfer->Run();
    end.SetResult();
  });
  return _transfer->operation;
}

void WebRequest::Dispose() {
  _transfer->stop.Cancel();
  if (IsDone()) _transfer->data = nullptr;
}

Text WebRequest::Url() const { return _transfer->url; }
bool WebRequest::IsDone() const { return _transfer->operation && _transfer->operation->IsDone(); }
Text WebRequest::ErrorText() const { return IsDone() ? _transfer->error : nullptr; }
bool WebRequest::IsNetworkError() const { return !ErrorText().IsEmpty() && !IsResponseError(); }
bool WebRequest::IsResponseError() const { return Status() != 0 && Status() / 100 != 2; }
int32_t WebRequest::Status() const { return IsDone() ? _transfer->status : 0; }
int64_t WebRequest::DownloadedBytes() const { return _transfer->received; }
Bytes WebRequest::Data() const { return IsDone() ? _transfer->data : nullptr; }

}  // namespace Engine
