#pragma once

#include <array>
#include <csignal>
#include <cstdlib>
#include <fstream>
#include <stdexcept>
#include <string>

#include <fmt/format.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/files/temporary_folder.h"

namespace Engine {

/// A display that nobody sees, for as long as the test runs.
class Display {
 public:
  /// One that `endsAlone` does so when its last connection is closed.
  explicit Display(int width = kWidth, int height = kHeight, bool endsAlone = false) {
    const std::string screen = fmt::format("{}x{}x24", width, height);
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("There is no pipe.");
    _server = fork();
    if (_server == 0) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(ends[1], 3);
      execlp("Xvfb", "Xvfb", "-displayfd", "3", "-screen", "0", screen.c_str(), "-fbdir", _folder.Path().CString(),
             "-nolisten", "tcp", endsAlone ? "-terminate" : nullptr, nullptr);
      _exit(127);
    }
    close(ends[1]);
    std::string name = ":";
    for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
    close(ends[0]);
    setenv("DISPLAY", name.c_str(), true);
  }
  ~Display() {
    kill(_server, SIGTERM);
    waitpid(_server, nullptr, 0);
  }

  /// Red, green and blue, counted from the upper left corner of the window. That opens in the middle.
  std::array<int, 3> PixelAt(int x, int y) const {
    std::ifstream picture((_folder / "Xvfb_screen0").String(), std::ios::binary);
    picture.seekg(((y + 120 - kHeight) * kWidth + x + 160) * 4, std::ios::end);  // the pixels come last
    uint8_t pixel[4] = {};
    picture.read(reinterpret_cast<char*>(pixel), sizeof pixel);
    return {pixel[2], pixel[1], pixel[0]};
  }

 private:
  static constexpr int kWidth = 640, kHeight = 480;
  TemporaryFolder _folder;
  pid_t _server;
};

}  // namespace Engine
