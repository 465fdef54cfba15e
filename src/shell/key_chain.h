#pragma once

#include "engine/core/text.h"

/// Small secrets, which outlast the run. They lie in the app's data folder, where only this user can read them.
namespace Shell::KeyChain {

Engine::Text Get(std::string_view key);  ///< The secret with this key, or an absent text.
void Set(std::string_view key, std::string_view value);
void Delete(std::string_view key);

}  // namespace Shell::KeyChain
