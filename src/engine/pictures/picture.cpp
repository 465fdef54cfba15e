#include "engine/pictures/picture.h"

namespace Engine {

bool Picture::Decode(std::span<const uint8_t> file) { return DecodePng(file, *this) || DecodeJpeg(file, *this); }

}  // namespace Engine
