#pragma once

#include "engine/gpu/material.h"

/// The shaders that need no file, and one shared material of each: "Sprites/Default" for pictures, "Standard" for lit
/// surfaces, "Unlit" for plain ones.
namespace Engine::Stock {

const std::shared_ptr<Material>& Sprites();
const std::shared_ptr<Material>& Standard();
const std::shared_ptr<Material>& Unlit();

}  // namespace Engine::Stock
