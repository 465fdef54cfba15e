#include "engine/cil/image.h"
