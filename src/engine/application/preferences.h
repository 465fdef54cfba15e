#pragma once

#include "engine/core/text.h"

/// A few small settings that outlast the run, for what starts before any service does. Any thread may use them.
///
///     Preferences::SetText("_lastLang", "zh");
///     Preferences::GetInt("starts");     // 0 when there is none
///
/// A change is on the disk when its call returns, or else the call throws.
namespace Engine::Preferences {

int32_t GetInt(std::string_view key, int32_t otherwise = 0);
void SetInt(std::string_view key, int32_t value);
Text GetText(std::string_view key, Text otherwise = "");
void SetText(std::string_view key, std::string_view value);

}  // namespace Engine::Preferences
