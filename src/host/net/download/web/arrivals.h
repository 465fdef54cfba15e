#pragma once

#include <deque>
#include <mutex>

#include "host/net/download/download_tokens.h"

namespace Pivra::Impl::DL::Default {

/// Hears on the workers what comes in for one download: keeps its time-out away, and takes the lengths of the chunks to
/// the statistics on the main thread, with one post for all that come within a turn.
class Arrivals : public std::enable_shared_from_this<Arrivals> {
 public:
  Arrivals(DownloadTokensPtr tokens, size_t bodies) : _tokens(std::move(tokens)), _openBodies(bodies) {}

  void AddChunk(size_t length);
  /// After the last one nothing more is due, so the download can't time out while the main thread is busy elsewhere.
  void EndBody();

  void Report();  ///< At once, what hasn't been yet. On the main thread.

 private:
  const DownloadTokensPtr _tokens;
  std::atomic<size_t> _openBodies;

  std::mutex _mutex;
  std::vector<size_t> _arrived;
  std::deque<size_t> _due;  // the main thread's own; a listener that stops the download reports the rest of it
};

}  // namespace Pivra::Impl::DL::Default
