#include "host/net/download/web/arrivals.h"

#include "host/net/download/download_statistics.h"

namespace Pivra::Impl::DL::Default {

void Arrivals::AddChunk(size_t length) {
  _tokens->ResetTimeout();
  std::unique_lock lock(_mutex);
  _arrived.push_back(length);
  if (_arrived.size() > 1) return;  // the first has posted
  lock.unlock();                    // or the main thread would wake only to wait for the lock
  Engine::MainThread::Post([self = shared_from_this()] { self->Report(); });
}

void Arrivals::EndBody() {
  if (--_openBodies == 0) _tokens->ResetTimeout(DownloadTokens::kNoHurry);
}

void Arrivals::Report() {
  {
    std::lock_guard lock(_mutex);
    _due.insert(_due.end(), _arrived.begin(), _arrived.end());
    _arrived.clear();
  }
  while (!_due.empty()) {
    const size_t length = _due.front();
    _due.pop_front();
    ReportTraffic(static_cast<int64_t>(length));
  }
}

}  // namespace Pivra::Impl::DL::Default
