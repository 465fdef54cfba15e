#pragma once

namespace App::Main {

/// Notes how the services that all games share are set, at the first call. That must come before any game's code runs.
void RememberServiceSettings();
/// Takes back what a game has changed there. Otherwise the next game might save nothing, or its downloads might time out.
void RestoreServiceSettings();

}  // namespace App::Main
