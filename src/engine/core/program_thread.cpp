#include "engine/core/program_thread.h"

#include <thread>

namespace Engine {
namespace {
std::thread::id program = std::this_thread::get_id();
}

void ProgramThread::Begin() { program = std::this_thread::get_id(); }
bool ProgramThread::IsCurrent() { return std::this_thread::get_id() == program; }

}  // namespace Engine
