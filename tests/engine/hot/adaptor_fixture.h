/*
 * Declares a small host library whose types differ in what can be overridden, shared or held.
 * Macros such as REFLECT and PROPERTY mark what is described to hot code. Stage holds objects by
 * their base types, so a call through it reaches whichever override the object has. Its shared
 * pointers start out null, except for curtain.
 */
#pragma once

#include "engine/core/disposable.h"
#include "engine/core/held_memory.h"
#include "engine/core/ref.h"
#include "engine/math/vector.h"
#include "engine/tasks/task.h"

/// Types of a host that hot classes implement and derive from.
namespace Theatre {

class IActor {
  REFLECT()
 public:
  virtual ~IActor() = default;
  PROPERTY virtual Engine::Text Name() const = 0;
  virtual Engine::Vector3 Move(Engine::Vector3 by, int times) = 0;
  virtual Engine::Task<int> Bow() = 0;
};

// An implementer has to supply IActor's members as well as Shines.
class IStar : public IActor {
  REFLECT()
 public:
  virtual bool Shines() = 0;
};

// Whisper can't be overridden but calls Cue, which can, so host code reaches a derived class's Cue
// through it. On a new plain Prompter, Whisper gives "(cue 1)" and raises cues to 1.
class Prompter : public std::enable_shared_from_this<Prompter> {
  REFLECT()
 public:
  virtual ~Prompter() = default;
  virtual Engine::Text Cue() { return fmt::format("cue {}", ++cues); }
  virtual Engine::Text Aside() { return "aside"; }
  Engine::Text Whisper() { return fmt::format("({})", Cue()); }
  int cues = 0;
};

/// Small to hot code, and large to the host.
class Scenery : public Engine::Object {
  REFLECT()
 private:
  Engine::HeldMemory _paint{1 << 20};
};

/// Interfaces that no adaptor is registered for.
class ICrew {
  REFLECT()
 public:
  virtual ~ICrew() = default;
  PROPERTY virtual Engine::Text Trade() const = 0;
};
// An implementer also owes Trade from ICrew. In Juggle, count is a mutable reference, so a new
// value must get back to the caller's variable, whereas what only views text that the caller owns.
class IJuggler : public ICrew {
  REFLECT()
 public:
  PROPERTY virtual int Balls() const = 0;
  virtual void SetBalls(int balls) = 0;
  /// Of every kind that a parameter can be.
  virtual std::shared_ptr<IJuggler> Juggle(std::string_view what, const Engine::Vector3& where, int& count,
                                           const Engine::TypeInfo& kind, const Engine::Array<int>& heights,
                                           Prompter& prompter) = 0;
  virtual Engine::Task<Engine::Text> Rest() = 0;
  // Adding and removing are a pair with the same listener type, and both are marked.
  PROPERTY virtual void AddDropped(const Engine::Action<int>& listener) = 0;
  PROPERTY virtual void RemoveDropped(const Engine::Action<int>& listener) = 0;
};
class ISealed {
  REFLECT()
 public:
  virtual ~ISealed() = default;
  HIDDEN virtual void* Inside() = 0;  ///< So nobody but C++ can implement it.
};

/// A data asset: an engine object that is no component.
class Script : public Engine::Object {
  REFLECT()
 public:
  int pages = 1;
  PROPERTY virtual int Length() const { return 0; }
  virtual Engine::Text Line(int index) { return fmt::format("line {}", index); }
  void Burn() { Expire(); }
};

// The message is fixed, and InvalidOperationException is named as the base so that handlers for it
// apply here too.
class StageFright : public Engine::ErrorOf<StageFright, Engine::InvalidOperationException> {
  REFLECT()
 public:
  StageFright() : ErrorOf("Help!") {}
};

/// All games share it.
class Curtain {
  REFLECT(Shared)
 public:
  virtual ~Curtain() = default;
  PROPERTY int Height() const { return _height; }
  void SetHeight(int height) { _height = height; }
  // The height becomes the length of the text, so "abc" gives 3. The mark records that the call
  // changes Height.
  MARK(Sets(Height)) virtual void Raise(const Engine::Text& to) { _height = static_cast<int>(to.Length()); }

 private:
  int _height = 1;
};
class Velvet : public Curtain {
  REFLECT()
 public:
  // Doubles the length, so "abc" gives 6. It goes through SetHeight because _height is private to
  // Curtain.
  void Raise(const Engine::Text& to) override { SetHeight(2 * static_cast<int>(to.Length())); }
};

class Stage {
  REFLECT()
 public:
  // The pointer can't be replaced, but the curtain behind it can change. It is typed as Curtain
  // and made as Velvet, so Raise doubles.
  static inline const std::shared_ptr<Curtain> curtain = std::make_shared<Velvet>();
  static inline Engine::Ref<Script> script;
  static inline std::shared_ptr<IActor> actor;
  static inline std::shared_ptr<Prompter> prompter;
  static inline std::shared_ptr<ICrew> crew;
  static inline std::shared_ptr<ISealed> sealed;
  static inline Engine::Value prop;
  static Engine::Text Announce(Engine::Text line) { return line; }
};

}  // namespace Theatre
