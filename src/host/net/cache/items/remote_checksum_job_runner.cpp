/*
 * Counts down waiting jobs frame by frame and runs the due ones singly. A job compares the
 * server's present validator with the stored one and deletes the copy's files when they differ.
 * The frame loop exists only while jobs wait, and the list has no lock, so `Add` belongs on the
 * thread that runs the loop.
 */
#include "host/net/cache/items/remote_checksum_job_runner.h"

#include "engine/scene/frame.h"
#include "host/base/global/global_token.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/items/http_cache_item.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using Corla::UnsafeGlobalTimer;

namespace {

constexpr double kRequestTimeout = 10;

struct JobData {
  Text url;
  Text checksum;
  Text filePath;
  float timeLeft;
};

Task<> RunJob(JobData job, CancelToken token) {
  if (IsOffline()) co_return;
  LogInfo("开始检测缓存哈希：" + job.url);
  const WebRequestPtr request = WebRequest::For({HttpMethod::Head, job.url});
  request->SetTimeout(kRequestTimeout);
  co_await *request->Send();
  if (token.IsCancellationRequested() || request->Error()) co_return;
  if (HttpCacheItem::GetChecksum(*request) == job.checksum) co_return;

  LogInfo("检测到哈希改变，删除缓存：" + job.url);
  try {
    // The copy goes first: if it is in use, the exception leaves its meta and marker in place as
    // well.
    for (const Text& path : {job.filePath, MetaPath(job.filePath), MarkerPath(job.filePath)}) DeleteCopy(path);
  } catch (const IOException& error) {
    if (!IsSharingViolation(error)) throw;
  }
}

class Runner {
 public:
  void Add(JobData job) {
    // Added only when the list was empty; a second loop would take the frame time off twice.
    if (_jobs.empty()) UnsafeGlobalTimer::AddFrameLoop(this, [this] { CheckJobs(); });
    _jobs.push_back(std::move(job));
  }

 private:
  void CheckJobs() {
    for (JobData& job : _jobs) job.timeLeft -= Time::Delta();
    // A job that ends at once, as when offline, lets the next due one start in the same frame.
    while (_currentJob.IsCompleted()) {
      const auto due = std::ranges::find_if(_jobs, [](const JobData& job) { return job.timeLeft <= 0; });
      if (due == _jobs.end()) break;
      JobData job = std::move(*due);
      _jobs.erase(due);
      if (_jobs.empty()) UnsafeGlobalTimer::RemoveAll(this);
      Forget(_currentJob = RunJob(std::move(job), _tokenSrc.Token()));
    }
  }

  std::vector<JobData> _jobs;
  Task<> _currentJob = Task<>::Completed();
  CancelSource _tokenSrc = Corla::GlobalToken::CreateSource();
};

}  // namespace

void RemoteChecksumJobRunner::Add(Text url, Text checksum, Text filePath, float randomTime) {
  // Never destroyed, because the timer's callback holds its address.
  static Runner& runner = *new Runner();
  runner.Add({std::move(url), std::move(checksum), std::move(filePath), randomTime});
}

}  // namespace Lumora::Nimbra::Caching
