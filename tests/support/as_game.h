#pragma once

#include "engine/scene/hot_code.h"

/// While one lives, the test calls the host as a game's code does. The game ends with it, unless it has left before.
///
///     AsGame game;
///     Scene::SetInstance(loader);
///     game.guest->Leave();             // its loader doesn't count any more
struct AsGame {
  AsGame() {
    calling = guest;
    Engine::HotCode::SetSource([] { return calling; });
  }
  AsGame(const AsGame&) = delete;
  ~AsGame() {
    calling = nullptr;
    guest->End();
  }

  const std::shared_ptr<Engine::HotCode> guest = std::make_shared<Engine::HotCode>();
  static inline std::shared_ptr<Engine::HotCode> calling;
};
