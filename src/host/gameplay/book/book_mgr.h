#pragma once

#include "host/gameplay/book/flipped_paper.h"

namespace Lumora::GamePlay {

/// A picture book that lies open, whose leaves turn over.
///
///     book.CreatePaperX();        // makes the left page after the example of the right one
///     next.OnClick(book.Filp);
///     previous.OnClick(book.InvFlip);
///
/// A leaf has two pictures: its front and its back. While a leaf turns, further flips are ignored.
class BookMgr : public Engine::Component {
  REFLECT()
 public:
  Engine::Array<std::shared_ptr<Engine::Sprite>> Papers;  ///< The pictures in reading order. Their number is even.
  Engine::Ref<FlippedPaper> Paper0;                       ///< The page that turns forward.
  Engine::Ref<FlippedPaper> Paper1;                       ///< The same paper mirrored, which turns backward.
  float FlipTime = 1;                                     ///< In seconds.

  PROPERTY bool Flipping() const { return _flipHandle != nullptr; }
  PROPERTY int32_t Index() const { return _index; }  ///< The number of leaves that were turned over.

  void Filp();     ///< Turns the next leaf over.
  void InvFlip();  ///< Turns the last leaf back.
  // Turns a page at once, without a movement.
  void Next();
  void Last();
  void SetPaper();  ///< Shows the present pictures. Call it after a change of `Papers`.

  /// Makes `Paper1` of a copy of `Paper0`, for pages that lie side by side. A track with three points gets its way, too.
  void CreatePaperX();
  void CreatePaperY();  ///< The same for pages one above the other.

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnDisable() override;

 private:
  int32_t Count() const { return Papers ? static_cast<int32_t>(Papers.Length()) : 0; }
  void SetPaper0();
  void SetPaper1();
  bool Show(const Engine::Ref<Engine::Image>& image, int32_t number) const;  // whether there is such a picture
  void Begin(const Engine::Ref<FlippedPaper>& turning, const Engine::Ref<FlippedPaper>& lying, bool forward);
  static Engine::Routine Flip(Engine::Ref<BookMgr> book, Engine::Ref<FlippedPaper> page, bool forward);
  void Turn(const Engine::Ref<FlippedPaper>& page, float t);
  void CopyPaper(const std::array<Engine::Vector2, 3>& way);

  HIDDEN Engine::RoutinePtr _flipHandle;
  HIDDEN Engine::Ref<FlippedPaper> _turning;
  MARK(Stored) int32_t _index = 0;
};

}  // namespace Lumora::GamePlay
