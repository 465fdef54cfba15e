/*
 * Gives the asset code one shared log named "AssetKit".
 */
#pragma once

#include "host/assets/quiet_log.h"

namespace Lumora::Nimbra::Assets {

inline constexpr QuietLog kAssetLog("AssetKit");

}  // namespace Lumora::Nimbra::Assets
