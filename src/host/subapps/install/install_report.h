#pragma once

#include "host/services/dl/dl.h"

/// What the maker's analytics hear of installations.
namespace App::Main::InstallReport {

using Values = Engine::Dictionary<Engine::Text, Engine::Value>;  ///< In the order of the report.

/// Sends an event. Its errors go to the log.
void Send(const Engine::Text& eventName, const Engine::Delegate<Values()>& gather);

Engine::Text AskRegion();  ///< Where the device is, by the native shell; "N/A" when that doesn't know.
Engine::Text RunningId();  ///< "N/A" when none runs.
/// The type of a download's error, or all that is known of another one.
Engine::Text NameOf(const Engine::ErrorPtr& error);
bool IsCancellation(const Engine::ErrorPtr& error);

}  // namespace App::Main::InstallReport
