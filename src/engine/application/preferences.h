#pragma once

#include "engine/core/text.h"

/// A few small settings that are kept from one run to the next, for code that runs before the services start. Any
/// thread may use them.
///
///     Preferences::SetText("_lastLang", "zh");
///     Preferences::GetInt("starts");     // 0 when there is none
///
/// When a setter returns, the change is on the disk. When it can't be written, the setter throws.
namespace Engine::Preferences {

int32_t GetInt(std::string_view key, int32_t otherwise = 0);
void SetInt(std::string_view key, int32_t value);
Text GetText(std::string_view key, Text otherwise = "");
void SetText(std::string_view key, std::string_view value);

}  // namespace Engine::Preferences
