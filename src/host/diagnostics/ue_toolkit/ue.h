#pragma once

#include "engine/core/array.h"
#include "host/lifecycle/sub_app_launch_args.h"

/// For builds with which people test the games: the configuration's project code is "ue". Games count there what happens,
/// which is seen on the screen, and at the end they lead to a sub-app with questions.
///
///     Statistics::Count("Right answers", Statistics::DisplayType::Any);
///     UE::GoToReviewScene();
///
/// In all other builds these calls do nothing.
namespace Lumora::Nimbra::UEToolkit {

/// The questions: {"title": "Fishing", "questions": ["Was it fun?"]}
class Config {
  REFLECT()
 public:
  Engine::Text title;
  Engine::Array<Engine::Text> questions;

  /// Reads a configuration. For any other text it gives none and logs an error.
  static std::shared_ptr<Config> LoadFromJson(const Engine::Text& jsonStr);
};

class UE {
  REFLECT()
 public:
  static constexpr const char* SUBAPP_ID = "s997.module-user-experience";

  PROPERTY static bool Enabled();
  /// None in other builds. Before the start it holds one question, which says that there is none.
  PROPERTY static std::shared_ptr<UEToolkit::Config> Config();
  static void Startup(const std::shared_ptr<UEToolkit::Config>& config);  ///< Only the first call counts.
  static void DoEnd();                                                    ///< Counts that somebody has come to the end.
  static void GoToReviewScene();

 private:
  HIDDEN static Engine::Task<> Review();

  inline static bool _initialized = false;
  inline static std::shared_ptr<UEToolkit::Config> _config;
};

class UEUtil {
  REFLECT()
 public:
  /// The key of the first entry whose scene isn't one for these tests, or none.
  static Engine::Text GetNormalSceneResKey(const Engine::Array<App::Main::SubAppEntryDataPtr>& entries);
};

}  // namespace Lumora::Nimbra::UEToolkit
