/*
 * Starts a download in the constructor, of a given or a random kind, and may set a time at which
 * it is to be cancelled. The owner has to keep calling PerformAction, which compares that time
 * with the clock and calls Dispose. All random choices come from one generator with a fixed seed,
 * so the order of the draws decides what a run does.
 */
#include "host/diagnostics/stress/download_thread.h"

#include "engine/core/clock.h"
#include "engine/math/random.h"
#include "host/diagnostics/stress/stress_test_script.h"
#include "host/net/download/queue/download_provider_queue.h"
#include "host/net/download/web/download_provider_complex.h"
#include "host/services/fidi/fidi.h"

namespace Pivra::Impl::DL::Default::Test {

using namespace Engine;

namespace {

// A draw that is added, removed or moved changes all choices after it.
Random random(10086);

bool NextBool(double possibility) { return random.NextDouble() < possibility; }

// The upper bound is exclusive: 1 to 5 gives "stress-1.bin" to "stress-4.bin". The slash is added
// only if the server's address doesn't end with one.
Text GetDownloadUrl() {
  const std::string_view server = StressTestScript::targetUrl;
  return fmt::format("{}{}stress-{}.bin", server, server.ends_with('/') ? "" : "/", random.NextInt(1, 5));
}

Text RandomFileName() {
  static int64_t count = 0;  // no draw: the generator is for what the run does
  return fmt::format("{}.bin", ++count);
}

DL::ComplexDownloadOptionsPtr InOnePiece() { return std::make_shared<DL::ComplexDownloadOptions>(NextBool(0.5)); }
DL::ComplexDownloadOptionsPtr InPieces() { return std::make_shared<DL::ComplexDownloadOptions>(random.NextInt(0, 11)); }

DL::IDownloadDetailPtr DownloadFile(const DL::ComplexDownloadOptionsPtr& options) {
  static DownloadProviderComplex provider;
  return provider.DownloadComplex(
      GetDownloadUrl(), fmt::format("{}/{}", DownloadThread::Folder(), RandomFileName()), options);
}

DL::IDownloadDetailPtr DownloadQueue(const DL::ComplexDownloadOptionsPtr& options) {
  static DownloadProviderQueue provider;
  std::vector<DL::QueueItemPtr> items(static_cast<size_t>(random.NextInt(1, 6)));
  for (DL::QueueItemPtr& item : items) {
    item = std::make_shared<DL::QueueItem>(GetDownloadUrl());
    item->FileName = RandomFileName();
  }
  return provider.Queue(Array<DL::QueueItemPtr>(items), DownloadThread::Folder() + "/Queue", options);
}

DL::IDownloadDetailPtr CreateDownloader(int32_t lockDownloadIndex) {
  // The indexes 0 to 4 become 0, 0.2, 0.4, 0.6 and 0.8, so 0 and 1 fall below 0.25, 2 below 0.5, 3
  // below 0.75, and 4 into the rest. A fixed index takes no draw here.
  const double kind = lockDownloadIndex < 0 ? random.NextDouble() : static_cast<float>(lockDownloadIndex) * 0.2f;
  if (kind < 0.25) return DownloadFile(InOnePiece());
  if (kind < 0.5) return DownloadFile(InPieces());
  return DownloadQueue(kind < 0.75 ? InOnePiece() : InPieces());
}

}  // namespace

Text DownloadThread::Folder() { return FiDi::GetAbsolutePath("Temp/Pivra.DL.Test", FiDi::PathType::PersistantPath); }

DownloadThread::DownloadThread(float failPossibility, int32_t lockDownloadIndex)
    : _download(CreateDownloader(lockDownloadIndex)) {
  // The delay is 0 to 14 whole seconds. A download that ends earlier isn't cancelled, though
  // WillFail() stays true for it.
  if (NextBool(failPossibility)) _failTime = Clock::Seconds() + random.NextInt(0, 15);
}

void DownloadThread::PerformAction() {
  if (_failTime && !Finished() && Clock::Seconds() >= *_failTime) Dispose();
}

void DownloadThread::Dispose() {
  if (Finished()) return;
  // From here on Finished() is true, so that a second call, such as the destructor's, returns at
  // once.
  _isCancelled = true;
  _download->Stop();
  _download->Dispose();
}

}  // namespace Pivra::Impl::DL::Default::Test
