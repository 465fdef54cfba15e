#pragma once

#include "engine/native/native.h"
#include "engine/scene/component.h"

/// What the shell talks to.
class AppObject : public Engine::Component {
  REFLECT()
 public:
  HIDDEN std::vector<std::string> heard;
  void Answer(const Engine::Text& data) { heard.push_back(data.String()); }
  void END_SPLASH() { heard.push_back("splash ended"); }
  void VERIFY_CALLBACK(const Engine::Text& data) { heard.push_back("verified: " + data); }
};
