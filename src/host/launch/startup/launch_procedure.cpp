/*
 * Keeps the registered launch procedures in order of registration and has the first one that
 * matches a project code add its sections.
 */
#include "host/launch/startup/launch_procedure.h"

#include <algorithm>

namespace App::Launcher {

using namespace Engine;

namespace {
// A function-local static exists from its first use, so even static initializers elsewhere can
// register.
std::vector<ILaunchProcedurePtr>& Procedures() {
  static std::vector<ILaunchProcedurePtr> procedures;
  return procedures;
}
}  // namespace

void LaunchProcedure::Register(const ILaunchProcedurePtr& procedure) {
  if (!procedure) throw ArgumentNullException("procedure");
  Procedures().push_back(procedure);
}

ILaunchProcedurePtr LaunchProcedure::Launch(const Text& projectCode, Lumora::Corla::AppStartupster& startupster) {
  const auto found = std::ranges::find_if(
      Procedures(), [&](const auto& candidate) { return candidate->ProjectCode() == projectCode; });
  if (found == Procedures().end()) return nullptr;
  // This copy stays valid if BuildStartup registers another procedure and the vector reallocates.
  const ILaunchProcedurePtr procedure = *found;
  procedure->BuildStartup(startupster);
  return procedure;
}

}  // namespace App::Launcher
