// Instructions that make one kind of number of another.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

constexpr List<int8_t, uint8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t, uint64_t> kIntegers;

// Integer and floating point targets read any of the variable operands. The form with
// `std::true_type` exists for integer targets only, and takes its operand from a register alone.
template <class From>
constexpr auto kFrom = Each<Assign>(
    Each<Unary>(Each<Conversion>(List<From>(), kIntegers + List<float, double>()), kVariables<Held<From>>) +
    Each<Unary>(Each<Conversion>(List<From>(), kIntegers, List<std::true_type>()), List<Register<Held<From>>>()));

// Integers below 32 bits occur as targets but not as sources.
const Catalog conversions(kFrom<int32_t>, kFrom<uint32_t>, kFrom<int64_t>, kFrom<uint64_t>, kFrom<float>,
                          kFrom<double>);

}  // namespace
}  // namespace Engine::Hot::Threaded
