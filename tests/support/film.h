#pragma once

#include <cstdlib>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/files/files.h"
#include "engine/gpu/render_texture.h"
#include "engine/gpu/screen.h"
#include "support/made_once.h"

namespace Engine {

/// The path of a film whose pictures show their number and whose sound is a pure tone. `tests/support/film.py` tells its
/// options.
///
///     player->SetSource(Film("--pictures 100 --rate 25 --pitches 480"));
///     Frame::Step(0.04f);
///     EXPECT_EQ(NumberSeen(), 1);
inline std::string Film(const std::string& options = "", const std::string& ending = ".mp4") {
  const std::string script = "tests/support/film.py";
  const std::string origin = options + std::string(ViewOf(Files::ReadAll(script)));
  return MadeOnce(origin, "film" + ending, [&](const std::string& path) {
    const std::string command = fmt::format("/usr/bin/python3 -B {} {} {}", script, path, options);
    if (std::system(command.c_str()) != 0) throw std::runtime_error(command + " failed");
  });
}

/// The number that a film's picture shows in this part of a target, or of the screen; -1 when there is none.
inline int64_t NumberSeen(Rect place = {}, const std::shared_ptr<RenderTexture>& target = nullptr) {
  const auto whole = target ? target : RenderTexture::Screen();
  if (place.width <= 0) place = {0, 0, static_cast<float>(whole->Width()), static_cast<float>(whole->Height())};
  const auto width = static_cast<int32_t>(place.width);
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(target);
  Texture row(width, 1);
  row.ReadTarget({place.x, place.y + place.height / 8, place.width, 1}, 0, 0);
  RenderTexture::SetActive(active);
  int64_t bits = 0;
  for (int32_t i = 0; i < 16; ++i) {
    const Color32 color = row.Pixels()[static_cast<size_t>((2 * i + 1) * width / 32)];
    const int light = (color.r + color.g + color.b) / 3;
    if (light > 64 && light < 192) return -1;
    bits = bits * 2 + (light > 128);
  }
  return bits >> 14 == 2 ? bits & 0x3FFF : -1;
}

}  // namespace Engine
