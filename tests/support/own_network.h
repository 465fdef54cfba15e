#pragma once

#include <cstring>

#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

/// From now on this thread, and those that it starts, see a network with nobody else in it, so all ports are free.
/// False without the right to.
inline bool EnterOwnNetwork() {
  if (unshare(CLONE_NEWNET) != 0) return false;
  const int any = socket(AF_INET, SOCK_DGRAM, 0);
  ifreq loopback{};
  std::strcpy(loopback.ifr_name, "lo");
  loopback.ifr_flags = IFF_UP;
  const bool isUp = ioctl(any, SIOCSIFFLAGS, &loopback) == 0;
  close(any);
  return isUp;
}
