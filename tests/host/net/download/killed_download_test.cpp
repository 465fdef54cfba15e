#include <csignal>
#include <fstream>
#include <random>
#include <thread>

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

constexpr int64_t kSize = 30'000'000;
constexpr int64_t kKills = 50;
/// How far the server may be ahead of the disk at a kill. Without a limit that would be up to the system's buffers.
constexpr int64_t kUnderWay = 128'000;

/// Talks to the program in the folder "victim".
class Victims {
 public:
  Victims(const Text& url, const Text& path, int64_t sections, const char* way, const Text& orders) {
    mkfifo(orders.CString(), 0600);
    const fs::path program = fs::read_symlink("/proc/self/exe").parent_path() / "download_victim";
    _answers = popen(
        fmt::format("exec <'{}' '{}' {} '{}' {} {}", orders, program.string(), url, path, sections, way).c_str(), "r");
    _orders.open(orders.String());
    fs::remove(orders.String());
  }
  ~Victims() {
    _orders.close();
    pclose(_answers);
  }

  void Start(std::string_view md5) { _orders << "start " << md5 << std::endl; }
  int End(std::string_view how) {
    _orders << how << std::endl;
    int status = -1;
    return fscanf(_answers, "%d", &status) == 1 ? status : -1;
  }

 private:
  std::ofstream _orders;
  FILE* _answers;
};

struct Scenario {
  const char* name;
  int64_t sections;
  bool isReplaced;  ///< After half of the kills.
  const char* way = "file";
};

class KilledDownload : public testing::TestWithParam<Scenario> {
 protected:
  void Publish(uint32_t version) {
    _body = Noise(kSize, version);
    _eTag = fmt::format("\"v{}\"", version);
    _md5 = Digest::Hex(Digest::Of(Digest::Kind::Md5, {reinterpret_cast<const uint8_t*>(_body.CString()), kSize}));
  }

  /// Each section is sent up to its share of `limit`.
  void StartVictim(int64_t limit, bool checks = true) {
    _isProbed = false;
    _server.Script("/a", [this, body = _body, eTag = _eTag, limit](const WebServer::Request& request) {
      if (request.method == "HEAD") _isProbed = true;
      int64_t first = 0;
      sscanf(request.Header("Range").CString(), "bytes=%ld", &first);
      const int64_t quota = std::max<int64_t>(limit / _sections - first % (kSize / _sections), 0);
      return WebServer::Answer{.body = body, .eTag = eTag, .stallAfter = quota, .piece = 15'001, .pause = 0.00005};
    });
    _victims.Start(checks ? _md5 : "-");
  }

  /// As soon as the disk holds `mark` bytes, while more are flowing. If it does already, somewhere within two
  /// milliseconds after the victim has asked about the file.
  void KillAt(int64_t mark) {
    const std::chrono::microseconds delay(BytesOnDisk() >= mark ? _random() % 2000 : 0);
    StartVictim(mark + kUnderWay, _random() % 4 == 0);  // digesting all again each time takes long
    const bool isThere = Await([&] { return _isProbed && BytesOnDisk() >= mark; });
    std::this_thread::sleep_for(delay);
    ASSERT_TRUE(_victims.End("kill") == SIGKILL && isThere) << "on the way to byte " << mark;
  }

  /// False when the victim was faster.
  bool KillWhileJoining() {
    StartVictim(kSize);
    EXPECT_TRUE(Await([&] { return Files::FileExists(_path); }));
    _victims.End("kill");
    return Files::FileExists(_path + ".head");
  }

  static bool Await(const auto& condition) {
    for (int tries = 0; tries < 600'000 && !condition(); ++tries) usleep(100);
    return condition();
  }

  /// Of the version that is published now.
  int64_t BytesOnDisk() const {
    std::string sections, size, eTag;
    std::ifstream(_path + ".head") >> sections >> size >> eTag;
    if (eTag != _eTag.View()) return 0;
    auto sizeOf = [](const std::string& path, int64_t header) {
      std::error_code missing;
      return std::max<int64_t>(static_cast<int64_t>(fs::file_size(path, missing)) - header, 0);
    };
    if (_sections == 1) return sizeOf(_path.String(), 0);
    int64_t sum = 0;
    for (int i = 0; i < _sections; ++i) sum += sizeOf(fmt::format("{}.{}", _path, i), 20 + std::ssize(eTag));
    return sum;
  }

  /// Every fifth is the one before it, so that the kill meets a victim that is opening its files.
  void KillAtRandom(int64_t kills, int64_t end) {
    std::vector<int64_t> marks(static_cast<size_t>(kills));
    for (int64_t& mark : marks) mark = static_cast<int64_t>(_random() % static_cast<uint64_t>(end));
    std::ranges::sort(marks);
    for (size_t i = 0; i < marks.size() && !HasFailure(); ++i) KillAt(marks[i % 5 == 4 ? i - 1 : i]);
  }

  const int64_t _sections = GetParam().sections;
  TemporaryFolder _folder;
  const Text _path = _folder / "a";
  std::atomic<bool> _isProbed = false;
  WebServer _server;
  Victims _victims{_server.Url("/a"), _path, _sections, GetParam().way, _folder / "orders"};
  Text _body, _eTag, _md5;
  std::mt19937_64 _random{std::random_device()()};
};

TEST_P(KilledDownload, GetsEveryByteOnceOrNearlySo) {
  Publish(1);
  int64_t obsolete = 0;
  if (GetParam().isReplaced) {
    KillAtRandom(kKills / 2, kSize / 2);
    obsolete = BytesOnDisk();
    Publish(2);
  }
  KillAtRandom(GetParam().isReplaced ? kKills / 2 : kKills, kSize - 2 * kUnderWay);
  if (_sections == 1 || KillWhileJoining()) {
    StartVictim(kSize);
    ASSERT_EQ(_victims.End("wait"), 0);
  }

  EXPECT_TRUE(ViewOf(Files::ReadAll(_path)) == _body.View());
  EXPECT_EQ(Files::List(_folder.Path(), false).size(), 1);
  ASSERT_TRUE(RunUntil([&] { return _server.OpenRequests() == 0; }));
  int64_t sent = 0;
  for (const WebServer::Request& request : _server.Requests("GET")) sent += request.sent;
  fmt::print("{}: {} bytes were sent for {} and {} of a replaced file\n", GetParam().name, sent, kSize, obsolete);
  EXPECT_LE(sent, kSize + obsolete + kKills * kUnderWay);
}

INSTANTIATE_TEST_SUITE_P(
    , KilledDownload,
    testing::Values(Scenario{"InOnePiece", 1, false}, Scenario{"InSections", 4, false},
                    Scenario{"ReplacedInOnePiece", 1, true}, Scenario{"ReplacedInSections", 4, true},
                    Scenario{"QueuedAndReplacedInSections", 4, true, "queue"}),
    [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace Engine
