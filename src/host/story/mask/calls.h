#pragma once

#include "host/story/common/calls.h"

namespace Lumora::Nimbra::StoryPlus {
using Story::Present, Story::Raise, Story::RaiseOnce, Story::SetActive;
}
