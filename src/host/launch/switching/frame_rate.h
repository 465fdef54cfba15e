#pragma once

#include <cstdint>

namespace App::Main {

int32_t UsualFrameRate();  ///< The rate that this device keeps while no game has chosen another.

}  // namespace App::Main
