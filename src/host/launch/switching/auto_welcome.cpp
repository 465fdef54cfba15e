/*
 * Decides at the end of a scene switch whether to enter the welcome, and at the beginning of the
 * next whether to leave it. Init must run first, as it stores the sub-app id and scene key that
 * both decisions compare with. The entered flag joins the two: leaving does nothing unless
 * entering got through.
 */
#include "host/launch/switching/auto_welcome.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Lumora::Nimbra::Product::Welcome;
using Pivra::Log;

void AutoWelcome::ConfigureWelcomeOptions(const Action<WelcomeOptionsPtr>& configure) {
  if (configure) configure(_options);
}

void AutoWelcome::Init(const SubAppPtr& subApp) {
  const SubAppEntryDataPtr first = subApp->GetEntry(nullptr);
  _defaultSubAppId = subApp->Id();
  _defaultResKey = first ? first->resKey : Text();
  Log::Info("AutoWelcome.Init");
}

bool AutoWelcome::IsInDefaultSubApp() {
  const SubAppPtr running = SubAppSystem::Running();
  return running && running->Id() == _defaultSubAppId;
}

void AutoWelcome::TryEnter(const Text& resKey) {
  if (CheckDisabled()) return Log::Info("AutoWelcome.Disabled");
  Log::Info("AutoWelcome.TryEnter");
  if (resKey != _defaultResKey || !IsInDefaultSubApp()) return;
  switch (_enterMode) {
    case EnterMode::Normal: Welcome::Enter(_options); break;
    case EnterMode::Skip: Welcome::Skip(); break;
    default: throw NotSupportedException("EnterMode");
  }
  // Set after Skip too; TryLeave then clears it without calling Welcome::Leave.
  _welcomeEntered = true;
}

void AutoWelcome::TryLeave(const Text& resKey) {
  if (CheckDisabled()) return Log::Info("AutoWelcome.Disabled");
  Log::Info("AutoWelcome.TryLeave");
  // A switch that targets the default scene again keeps the welcome.
  if (!_welcomeEntered || resKey == _defaultResKey || !IsInDefaultSubApp()) return;
  _welcomeEntered = false;
  if (_enterMode == EnterMode::Normal) Welcome::Leave();
}

void AutoWelcomeLeaveMiddleware::Process(const Pivra::Scene::ISwitchSessionPtr& session) {
  // The first scene of a game may have the same key as that of the main sub-app.
  const SubAppPtr started = SubAppSystem::StartedBy(session), running = SubAppSystem::Running();
  const bool isOfAnother = started && running && started->Id() != running->Id();
  // If both first scenes have the key "main", passing it on would look like staying. The blank key
  // gets past that check, provided the default key isn't blank.
  AutoWelcome::TryLeave(isOfAnother ? Text() : session->TargetScene());
}

}  // namespace App::Main
