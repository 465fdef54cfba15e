#pragma once

#include "engine/scene/world.h"

namespace Engine {

inline constexpr float kNowhere = std::numeric_limits<float>::quiet_NaN();

/// Writes down what an object touches, and does there what the test asks for.
template <class Shape, class Contact>
class ContactNotes : public Component {
 public:
  Log* log = nullptr;
  std::function<void(std::string_view)> then;
  std::shared_ptr<Contact> last;

 protected:
  void Note(std::string what, const Ref<Shape>& other, const std::shared_ptr<Contact>& contact = nullptr) {
    what += other->Name().View();
    last = contact;
    if (log && (log->empty() || log->back() != what)) log->push_back(what);
    if (then) then(what);
  }
};

}  // namespace Engine
