#pragma once

#include <thread>

#include <sched.h>
#include <sys/mount.h>

#include "engine/core/text.h"

namespace Engine {

/// From now on this thread, and those it starts, see another disk of 64 KiB at `folder`. False without the right to.
inline bool MountSmallDisk(const Text& folder) {
  return unshare(CLONE_NEWNS) == 0 && mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
         mount("disk", folder.CString(), "tmpfs", 0, "size=64k") == 0;
}

/// Runs `work` on a thread that alone sees such a disk. False when there is none.
template <class F>
bool WithSmallDisk(const Text& folder, F work) {
  bool isMounted = false;
  std::thread([&] {
    isMounted = MountSmallDisk(folder);
    if (isMounted) work();
  }).join();
  return isMounted;
}

}  // namespace Engine
