/*
 * Runs one transfer from the opening of the files to the comparison of the checksum. Start drives
 * Transfer, which opens the stream on a worker, sends a request for each incomplete section, waits
 * for the outcome and then finishes or discards the files. Each request feeds its own Handler, and
 * the handlers share one stream and one count of arrivals. Failures travel as exceptions up to
 * Start, which either stores them or lets the task fail. Stop may come during a wait, so Transfer
 * asks after each one whether it may go on.
 */
#include "host/net/download/web/web_request_downloader_base.h"

#include "engine/core/unicode.h"
#include "host/net/download/files/on_disk.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

/// A successful answer with other bytes than those that were asked for.
class WrongAnswer : public ErrorOf<WrongAnswer, Exception> {};

template <class Kind>
bool Is(const ErrorPtr& error) {
  return dynamic_cast<const Kind*>(error.get()) != nullptr;
}

}  // namespace

/// Writes what is missing of one section, and never a byte that doesn't belong there.
class WebRequestDownloaderBase::Handler final : public DownloadHandler {
 public:
  Handler(std::shared_ptr<WebRequestDownloaderBase> owner, FileSection section)
      : _owner(std::move(owner)), _section(section) {}

  // Refuses the answer before its first byte reaches the stream, as other content would be mixed
  // into what the section already has.
  void Begin(const HttpHead& head) override {
    if (!_owner->_file.MissingOf(_section).IsAnsweredBy(head)) throw WrongAnswer();
  }
  void Receive(std::span<const uint8_t> chunk) override {
    // Tested before writing, so that a long body can't run into the next section: with 20 bytes
    // missing, a chunk of 30 is refused whole.
    if (std::ssize(chunk) > _section.Missing()) throw WrongAnswer();
    _owner->_stream->Append(_section.Next(), chunk);
    // Only the handler's copy of the section advances. The one in _threads keeps its position from
    // the start, to which Progress adds the bytes of the request.
    _section.downloaded += std::ssize(chunk);
    _owner->_arrivals->AddChunk(chunk.size());
  }
  void End() override { _owner->_arrivals->EndBody(); }

 private:
  std::shared_ptr<WebRequestDownloaderBase> _owner;
  FileSection _section;
};

float WebRequestDownloaderBase::Progress() const {
  const Threads threads = _threads;
  // The list is empty before the fetch and after its end, so the last value stays: 0 at first, 1
  // once everything was fetched.
  if (threads.empty()) return _lastProgress;
  double sum = 0;
  for (const auto& [section, request] : threads) {
    const auto length = static_cast<double>(section.length);
    // A section without a request was complete from the start. With 40 of 100 bytes from an
    // earlier attempt, 20 new ones and a second section that is complete, the result is (0.6 + 1)
    // / 2 = 0.8.
    sum += request ? static_cast<double>(section.downloaded + request->DownloadedBytes()) / length : 1;
  }
  return _lastProgress = static_cast<float>(sum / static_cast<double>(threads.size()));
}

Task<> WebRequestDownloaderBase::Start(Text eTag, int64_t contentLength, bool resumable, DownloadTokensPtr tokens) {
  // The tokens also mark that the transfer has begun: a second call returns at once and doesn't
  // wait for the first.
  if (_tokens) co_return;
  auto self = shared_from_this();
  _file = {std::move(eTag), contentLength, resumable};
  _tokens = std::move(tokens);
  ErrorPtr error;
  try {
    co_await Transfer();
  } catch (...) {
    error = CurrentError();
  }
  // Storage errors are translated before the sorting. A DownloadErrorException moves to _exception
  // and leaves error empty; what remains, such as a cancellation, fails the task, but only after
  // Stop has run.
  if (IsOfStorage(error)) error = StorageError(error);
  if (Is<DL::DownloadErrorException>(error)) _exception = std::exchange(error, nullptr);
  Stop();
  // Waits until the other sections have written their last chunk.
  if (_exception && _stream) co_await OnDisk(_destPath, [] {});
  if (error) error->Throw();
}

Task<> WebRequestDownloaderBase::Transfer() {
  auto open = [this, verifier = ChecksumVerifyRegistry::GetVerifier(_options->ChecksumType())] {
    return OpenFiles(verifier);
  };
  const std::vector<FileSection> sections = co_await OnDisk(_destPath, std::move(open), _stop.Token());
  ThrowIfBrokenOff();

  co_await Fetch(sections);
  // Must come before the search for failures: Stop empties _threads, and an empty list would pass
  // for success.
  ThrowIfBrokenOff();
  bool isSound = true;
  try {
    ThrowFirstFailure();
  } catch (const WrongAnswer&) {
    // Not passed on yet, because FinishFiles has to discard the files on a worker first. Other
    // failures leave this method here, and the partial files stay.
    isSound = false;
  }
  // Once the list is empty, Progress returns _lastProgress, and so shows the 1 set below while the
  // files are being finished.
  EndRequests();

  _lastProgress = 1;
  _tokens->ResetTimeout(DownloadTokens::kNoHurry);
  const Text checksum = co_await OnDisk(_destPath, [this, isSound] { return FinishFiles(isSound); }, _tokens->Token());
  _tokens->ThrowIfCancellationRequested();
  if (ErrorPtr mismatch = CompareChecksum(*_options, checksum)) mismatch->Throw();
}

std::vector<FileSection> WebRequestDownloaderBase::OpenFiles(IChecksumVerifierPtr verifier) {
  _stream = Open(_file);
  // Tied to _stop as soon as the stream exists, so that a Stop on the main thread also closes a
  // stream that a worker has just opened.
  _closing = _stop.Token().Register([this] { CloseInTurn(_destPath, _stream); });
  _stream->SetChecksumVerifier(std::move(verifier));
  return _stream->Sections();
}

/// Ends when every request has succeeded, when one has failed, or when the tokens fire.
Task<> WebRequestDownloaderBase::Fetch(std::vector<FileSection> sections) {
  size_t running = 0;
  Threads threads;
  for (const FileSection& section : sections) {
    DownloadThread& thread = threads.emplace_back(section);
    if (section.Missing() <= 0) continue;
    thread.request = WebRequest::For(_file.RequestFor(_url, section));
    ++running;
  }
  // Published before anything is sent, so that Progress and Stop can reach the requests. The
  // copies share the request pointers.
  _threads = threads;
  // With nothing to send, no completion would ever end the wait below.
  if (running == 0) co_return;

  _arrivals = std::make_shared<Arrivals>(_tokens, running);
  const auto largestChunk = static_cast<size_t>(std::max(DL::downloadBufferSize, 1));
  TaskSource<> decided;
  auto left = std::make_shared<size_t>(running);
  for (const auto& [section, request] : threads) {
    if (!request) continue;
    request->DownloadTo(std::make_shared<Handler>(shared_from_this(), section), largestChunk);
    // With three requests, the third success decides. An error decides at once, and the others run
    // on until EndRequests aborts them.
    request->Send()->OnCompleted([decided, left, request] {
      if (--*left == 0 || request->Error()) decided.SetResult();
    });
  }
  auto registration = _tokens->Token().Register([decided] { decided.SetResult(); });
  co_await decided.Get();
}

// Takes the first failure in the order of the sections, not of time. A WrongAnswer from a handler
// leaves with its own type, by which Transfer recognises it.
void WebRequestDownloaderBase::ThrowFirstFailure() const {
  for (const auto& [section, request] : _threads.Get()) {
    const ErrorPtr error = request ? request->Error() : nullptr;
    if (!error) continue;
    const Text text = error->Message();
    // A timeout is known by its message alone, so this test precedes those by status and type.
    if (Unicode::EqualsIgnoreCase(text, "request timeout")) throw DL::DownloadErrorException(ErrorType::Timeout, text);
    if (request->IsResponseError()) throw DL::DownloadErrorException(ErrorType::HttpError, text);
    if (Is<HttpRequestException>(error)) throw DL::DownloadErrorException(ErrorType::NetworkError, text);
    error->Throw();  // an error of the handler
  }
}

void WebRequestDownloaderBase::EndRequests() {
  // The list is emptied before the first abort, so a further call finds nothing left to end.
  for (const DownloadThread& thread : _threads.Exchange({})) {
    if (thread.request) thread.request->Abort();
  }
}

Text WebRequestDownloaderBase::FinishFiles(bool isSound) {
  if (isSound) {
    const std::vector<FileSection> sections = _stream->Sections();
    ThrowIfBrokenOff();  // a closed stream gives no sections
    // Requests can all succeed and still leave a gap if a body ends early. Any remainder other
    // than 0 leads to the discarding below.
    if (std::ranges::none_of(sections, &FileSection::Missing)) return _stream->FinishWithBuffers(_bufferSize);
  }
  _stream->Discard();
  throw DL::DownloadErrorException(TypeOfIncomplete(), "下载的文件不完整");
}

// Tells the two endings apart: fired tokens fail the task, while a Stop becomes a
// DownloadErrorException that Start stores. The tokens are asked first and win if both apply.
void WebRequestDownloaderBase::ThrowIfBrokenOff() const {
  _tokens->ThrowIfCancellationRequested();
  if (IsDone()) throw DL::DownloadErrorException(ErrorType::InternalError, "fileStream已经被释放");
}

void WebRequestDownloaderBase::Stop() {
  auto self = shared_from_this();  // a listener of the traffic may drop it
  EndRequests();
  _stop.Cancel();
  if (_arrivals) _arrivals->Report();
}

}  // namespace Pivra::Impl::DL::Default
