/*
 * Keeps a fixed number of slots filled with downloads and counts each download when it has ended.
 * OnCreate empties the download folder and makes the slots, OnUpdate fills and watches them, and
 * OnDestroy stops what still runs before it empties the folder again.
 */
#include "host/diagnostics/stress/stress_test_script.h"

#include "engine/content/scene_loading.h"
#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"
#include "host/net/download/files/on_disk.h"
#include "host/services/fidi/fidi.h"

namespace Pivra::Impl::DL::Default::Test {

using namespace Engine;

namespace {

Ref<Label> FindLabel(std::string_view name) {
  const Ref<SceneObject> object = SceneObject::Find(name);
  return object ? object->GetComponent<Label>() : nullptr;
}

void Show(const Ref<Label>& label, std::string_view what, int32_t count) {
  if (label) label->SetText(fmt::format("{}: {}", what, count));
}

void DeleteDownloads() {
  const Text folder = DownloadThread::Folder();
  // Jobs may still be at work in the folder after their download was stopped, so deleting has to
  // wait for them.
  WaitForJobsIn(folder);
  if (FiDi::Exists(folder)) FiDi::Delete(folder);
}

}  // namespace

void StressTestScript::OnCreate() {
  // Must be set before the first OnUpdate, whose new downloads take their address from it.
  targetUrl = url;
  DeleteDownloads();
  // A negative number would become a huge size in the cast below.
  concurrentNum = std::max(concurrentNum, 1);
  _threads.resize(static_cast<size_t>(concurrentNum));
  _complete = FindLabel("NC");
  _failed = FindLabel("NF");
  _bad = FindLabel("NB");
}

void StressTestScript::OnUpdate() {
  if (Input::IsKeyDown(Key::S)) end = true;
  if (Input::IsKeyDown(Key::G)) SceneLoading::UnloadUnusedAssets();
  for (std::unique_ptr<DownloadThread>& thread : _threads) {
    if (thread && !thread->Finished()) {
      if (end) thread->Dispose();
      else thread->PerformAction();
      // A download cancelled just now is counted in the next frame, when it is found finished, and
      // its slot is then refilled or emptied.
      continue;
    }
    if (thread) Count(*thread);
    thread = end ? nullptr : std::make_unique<DownloadThread>(failRate, lockDownloaderIndex);
  }
  Show(_complete, "num complete", numComplete);
  Show(_failed, "num failed", numFailed);
  Show(_bad, "num bad", numBad);
}

// The result comes before the plan: a download that was to be cancelled but ended well first
// counts as complete.
void StressTestScript::Count(const DownloadThread& download) {
  if (!download.Failed()) ++numComplete;
  else if (download.WillFail()) ++numFailed;
  else ++numBad;
}

void StressTestScript::OnDestroy() {
  // The destructors stop the downloads, which must happen before their folder is deleted.
  _threads.clear();
  DeleteDownloads();
}

}  // namespace Pivra::Impl::DL::Default::Test
