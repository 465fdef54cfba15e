/*
 * Answers questions about the device from what Linux tells in /sys, /proc and system calls. Each
 * call asks afresh and nothing is kept between calls. Where a source is missing, the functions go
 * on to the next one or return a fallback, such as -1 for the battery.
 */
#include "engine/application/hardware.h"

#include <filesystem>
#include <fstream>
#include <thread>

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unistd.h>

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"

namespace Engine::Hardware {
namespace {

/// Up to the first zero or line break; empty when there is no such file.
std::string FirstLine(const std::filesystem::path& path) {
  std::ifstream file(path);
  std::string content;
  // Device tree texts end with a zero, those of sysfs with a line break. If the file can't be
  // opened, `content` stays empty.
  std::getline(file, content, '\0');
  return std::string(Unicode::Trim(std::string_view(content).substr(0, content.find('\n'))));
}

}  // namespace

Text Model() {
  for (const char* path : {"/sys/firmware/devicetree/base/model", "/sys/class/dmi/id/product_name"}) {
    if (const std::string name = FirstLine(path); !name.empty()) return name;
  }
  utsname system{};
  uname(&system);
  return fmt::format("{} {}", system.sysname, system.machine);
}

Connection Network() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return Connection::None;
  Connection best = Connection::None;
  for (const ifaddrs* one = all; one; one = one->ifa_next) {
    // The list has an entry for each address, and an interface without one can have a null
    // `ifa_addr`.
    const bool hasAddress =
        one->ifa_addr && (one->ifa_addr->sa_family == AF_INET || one->ifa_addr->sa_family == AF_INET6);
    const bool isJoined = (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
    if (!hasAddress || !isJoined) continue;
    const std::string_view name(one->ifa_name);
    const bool isCarrier = name.starts_with("ww") || name.starts_with("ppp") || name.starts_with("rmnet");
    // The order of the enumerators in `Connection` decides which kind wins when several are
    // joined.
    best = std::max(best, isCarrier ? Connection::Carrier : Connection::Local);
  }
  freeifaddrs(all);
  return best;
}

float BatteryLevel() {
  std::error_code ignored;
  for (const auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", ignored)) {
    // The scope "Device" marks the batteries of accessories, such as a wireless mouse.
    if (FirstLine(supply.path() / "type") != "Battery" || FirstLine(supply.path() / "scope") == "Device") continue;
    if (const auto percent = Numbers::TryDouble(FirstLine(supply.path() / "capacity"))) {
      // The file holds percents: 87 becomes 0.87. An unreadable capacity leads on to the next
      // supply.
      return static_cast<float>(*percent / 100);
    }
  }
  return -1;
}

int32_t ProcessorCount() { return static_cast<int32_t>(std::thread::hardware_concurrency()); }

int32_t ProcessorFrequency() {
  double fastest = 0;  // a phone's first processors are mostly its slow ones
  std::error_code ignored;
  for (const auto& policy : std::filesystem::directory_iterator("/sys/devices/system/cpu/cpufreq", ignored)) {
    // The file is in kHz, so 2400000 becomes 2400 MHz.
    fastest = std::max(fastest, Numbers::TryDouble(FirstLine(policy.path() / "cpuinfo_max_freq")).value_or(0) / 1000);
  }
  if (fastest > 0) return Numbers::Truncate(fastest);
  std::ifstream processors("/proc/cpuinfo");
  for (std::string line; std::getline(processors, line);) {
    if (!line.starts_with("cpu MHz")) continue;
    fastest = std::max(fastest, Numbers::TryDouble(line.substr(line.find(':') + 1)).value_or(0));
  }
  return Numbers::Truncate(fastest);
}

int32_t Memory() {
  // Multiplied as doubles, since the bytes can exceed a 32-bit long. 2097152 pages of 4096 bytes
  // give 8192 MiB.
  const double bytes = static_cast<double>(sysconf(_SC_PHYS_PAGES)) * static_cast<double>(sysconf(_SC_PAGE_SIZE));
  return Numbers::Truncate(bytes / (1 << 20));
}

}  // namespace Engine::Hardware
