#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace App::Main {

/// The names that a game gives to its layers, so that its code needs no numbers.
///
///     LayerNames.Set(8, "toys");
///     ball.Layer("toys");
///
/// Layer 0 is "Default" at first. The names go with the game.
namespace STATIC_CLASS LayerNames {

/// Takes the name away from any other layer.
void Set(int32_t layer, const Engine::Text& name);
/// The number of the layer with this name. Throws `ArgumentException` when there is none.
int32_t Find(const Engine::Text& name);

}  // namespace LayerNames
}  // namespace App::Main
