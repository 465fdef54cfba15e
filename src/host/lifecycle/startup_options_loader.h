/*
 * Keeps a shared pointer to the launch options and wraps it in a Value on every Load, ignoring the
 * text argument, so that each caller gets the same dictionary.
 */
#pragma once

#include "host/hotcode/domains/strategies.h"
#include "host/lifecycle/sub_app_launch_args.h"

namespace App::Main {

/// Hands a sub-app's launch options to its code.
class SubAppStartupOptionsLoader : public Brannock::IStartupOptionsLoader {
  REFLECT()
 public:
  explicit SubAppStartupOptionsLoader(std::shared_ptr<Lumora::Corla::LMJsonDictionary> options)
      : _options(std::move(options)) {}

  Engine::Value Load(const Engine::Text&) override { return Engine::Value(_options); }

 private:
  std::shared_ptr<Lumora::Corla::LMJsonDictionary> _options;
};

}  // namespace App::Main
