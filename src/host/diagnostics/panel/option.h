#pragma once

#include <optional>
#include <vector>

#include "engine/core/event.h"
#include "engine/core/value.h"

/// What the debug panel shows are options: a value that can be seen and changed, or an action. Callbacks connect an option
/// with what it stands for, so nothing has to be copied when that changes.
///
///     auto speed = std::make_shared<Option>(Option{
///         .name = "Speed",
///         .category = "Water",
///         .property = {.type = OptionType::Of<float>(),
///                      .get = [] { return Value(water.speed); },
///                      .set = [](const Value& value) { water.speed = value.As<float>(); }}});
///     IOptionsService::Current()->AddContainer({speed});
namespace Lumora::Nimbra::Debugging {

/// The type of an option's value, by which a control tells whether it can show it. A derived class can tell a control more
/// than the type alone.
class OptionType {
 public:
  explicit OptionType(const Engine::TypeInfo& type) : _type(type) {}
  virtual ~OptionType() = default;
  template <class T>
  static std::shared_ptr<const OptionType> Of() {
    return std::make_shared<OptionType>(Engine::TypeOf<T>());
  }

  const Engine::TypeInfo& Type() const { return _type; }

 private:
  const Engine::TypeInfo& _type;
};

struct OptionProperty {
  struct Range {
    double min, max;
  };

  std::shared_ptr<const OptionType> type;  ///< None for an option that is an action.
  Engine::Delegate<Engine::Value()> get;   ///< Called whenever the value is shown.
  Engine::Action<Engine::Value> set;       ///< None for a value that can only be read.
  std::optional<double> increment;         ///< The step of a number; otherwise that is 1.
  std::optional<Range> range;              ///< The limits of a number.
};

struct Option {
  Engine::Text name;
  Engine::Text category;
  int32_t sortPriority = 0;  ///< Within a category, options with a lower priority come first.
  OptionProperty property;
  Engine::Action<> action;
};
using OptionPtr = std::shared_ptr<const Option>;
using Options = std::vector<OptionPtr>;

/// Keeps the options of the panel's first page. Whoever installs another service decides what the page shows.
class IOptionsService {
 public:
  static void Install(std::shared_ptr<IOptionsService> service);
  static std::shared_ptr<IOptionsService> Current();  ///< None until one was installed.

  virtual ~IOptionsService() = default;
  virtual const Debugging::Options& Options() const = 0;
  virtual void AddContainer(const Debugging::Options& options) = 0;
  virtual void RemoveContainer(const Debugging::Options& options) = 0;  ///< Passes over those that aren't there.

  Engine::Event<> OptionsUpdated;                   ///< Raised when options have come or gone.
  Engine::Event<Engine::Text> OptionsValueUpdated;  ///< Raised with an option's name when its value has changed.
};

}  // namespace Lumora::Nimbra::Debugging
