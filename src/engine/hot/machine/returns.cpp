// Instructions that return a number or a reference.

#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

template <class T>
constexpr auto kReturns =
    Each<Return>(kLeaves<T> + List<Field<T>>() +
                 Each<Binary>(kOperations<T, Op::Add, Op::Subtract, Op::Multiply>, kVariables<T>, kLeaves<T>));

const Catalog returns(List<ReturnNothing>(), kReturns<uint32_t>, kReturns<Word>, kReturns<float>, kReturns<double>);

}  // namespace
}  // namespace Engine::Hot::Threaded
