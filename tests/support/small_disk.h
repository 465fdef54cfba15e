#pragma once

#include <thread>

#include <sched.h>
#include <sys/mount.h>

#include "engine/core/text.h"

namespace Engine {

/// Runs `work` on a thread that alone sees another disk of 64 KiB at `folder`. False without the right to mount one.
template <class F>
bool WithSmallDisk(const Text& folder, F work) {
  bool isMounted = false;
  std::thread([&] {
    isMounted = unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                mount("disk", folder.CString(), "tmpfs", 0, "size=64k") == 0;
    if (isMounted) work();
  }).join();
  return isMounted;
}

}  // namespace Engine
