/*
 * Gives the fully transparent pixels of a picture the colour of a nearest visible one, counted in
 * steps sideways, up and down. Their alpha stays 0. Data that can't be decoded, and pictures with
 * no visible or no transparent pixels, come back as they are.
 */
#include "packer/edges.h"

#include <vector>

#include "engine/pictures/picture.h"

namespace Packer {

using namespace Engine;

Bytes SpreadColors(const Bytes& png) {
  Picture picture;
  if (!picture.Decode(png.Span())) return png;
  const auto width = static_cast<size_t>(picture.width), height = static_cast<size_t>(picture.height);
  std::vector<bool> isKnown(picture.pixels.size());
  std::vector<size_t> next;  // the known ones, from the visible ones outwards
  for (size_t i = 0; i < isKnown.size(); ++i) {
    if (picture.pixels[i].a == 0) continue;
    isKnown[i] = true;
    next.push_back(i);
  }
  if (next.empty() || next.size() == isKnown.size()) return png;
  // The list grows while it is walked, so colours spread one step at a time from all sides: red,
  // clear, clear, blue becomes red, clear red, clear blue, blue.
  for (size_t at = 0; at < next.size(); ++at) {
    const size_t from = next[at], x = from % width, y = from / width;
    const auto spread = [&](bool exists, size_t to) {
      if (!exists || isKnown[to]) return;
      isKnown[to] = true;
      const Color32& color = picture.pixels[from];
      picture.pixels[to] = {color.r, color.g, color.b, 0};
      next.push_back(to);
    };
    // Without these tests a colour would run over into the neighbouring row or out of the picture.
    spread(x > 0, from - 1);
    spread(x + 1 < width, from + 1);
    spread(y > 0, from - width);
    spread(y + 1 < height, from + width);
  }
  return picture.ToPng();
}

}  // namespace Packer
