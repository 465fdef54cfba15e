#pragma once

#include <deque>
#include <mutex>

#include "host/net/download/download_tokens.h"

namespace Pivra::Impl::DL::Default {

/// Counts the chunks that arrive for one download, on the workers. Each chunk starts the time-out anew. The statistics
/// get their lengths on the main thread, with one post for all chunks of a turn.
class Arrivals : public std::enable_shared_from_this<Arrivals> {
 public:
  Arrivals(DownloadTokensPtr tokens, size_t bodies) : _tokens(std::move(tokens)), _openBodies(bodies) {}

  void AddChunk(size_t length);
  /// After the last one nothing more is due, so the download can't time out while the main thread is busy elsewhere.
  void EndBody();

  void Report();  ///< Reports at once what hasn't been reported yet. On the main thread only.

 private:
  const DownloadTokensPtr _tokens;
  std::atomic<size_t> _openBodies;

  std::mutex _mutex;
  std::vector<size_t> _arrived;
  std::deque<size_t> _due;  // for the main thread; a listener that stops the download reports the rest of it
};

}  // namespace Pivra::Impl::DL::Default
