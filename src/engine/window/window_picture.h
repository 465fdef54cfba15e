#pragma once

#include <memory>
#include <vector>

#include <SDL.h>

#include "engine/math/color.h"

namespace Engine {

class WaylandWindow;

/// Brings the screen's picture into a window, in step with the display.
///
/// The graphics device draws into the window itself. Where it can't, the picture is read back and goes to the window system
/// as pixels, which takes much longer.
class WindowPicture {
 public:
  explicit WindowPicture(SDL_Window* window);
  ~WindowPicture();

  void Show();    ///< Does nothing when the picture is still the same.
  void Repeat();  ///< Has the next `Show` bring the picture in any case, since the window has lost it.
  /// Gives back what the device needs for the window. It is made anew when the next picture is shown. Call this when nobody
  /// can see the window any more, since some systems take it away then.
  void Release();

 private:
  enum class Way { Unknown, Device, Pixels };
  bool Open();
  // Whether the window has the picture now:
  bool Bring();
  bool Swap();
  bool BringPixels();

  SDL_Window* _window;
  std::unique_ptr<WaylandWindow> _wayland;  // while the device draws into one of Wayland's
  Way _way = Way::Unknown;
  bool _isOpen = false;
  uint64_t _shown = 0;         // the version of the picture that the window has
  int32_t _hurriedFrames = 0;  // these don't wait for the display
  std::vector<Color32> _pixels;
};

}  // namespace Engine
