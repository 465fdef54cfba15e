#pragma once

#include "host/services/dl/dl.h"

/// Reports installations to the maker's analytics.
namespace App::Main::InstallReport {

using Values = Engine::Dictionary<Engine::Text, Engine::Value>;  ///< In the order of the report.

/// Sends an event. Its errors go to the log.
void Send(const Engine::Text& eventName, const Engine::Delegate<Values()>& gather);

Engine::Text AskRegion();  ///< The device's region, which the native shell knows, or "N/A".
Engine::Text RunningId();  ///< The id of the sub-app that is running, or "N/A".
/// The name of the error's type for a download's own errors, and the full text of others.
Engine::Text NameOf(const Engine::ErrorPtr& error);
bool IsCancellation(const Engine::ErrorPtr& error);

}  // namespace App::Main::InstallReport
