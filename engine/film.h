#pragma once
// Short films, which are animated WebP pictures.
#include "engine/graphics.h"
#include "engine/http.h"
#include "engine/window.h"

struct WebPAnimDecoder;

namespace engine {

// Decodes a film frame by frame. The constructor throws when the bytes aren't a film.
class Film {
 public:
  explicit Film(std::string bytes);

  // Continues the film by `seconds`, and starts it again after the last frame. Returns whether frame() has changed.
  bool Advance(float seconds);
  const Pixels& frame() const { return frame_; }

 private:
  struct DeleteDecoder {
    void operator()(WebPAnimDecoder* decoder) const;
  };

  void DecodeNextFrame();

  const std::string bytes_;
  const std::unique_ptr<WebPAnimDecoder, DeleteDecoder> decoder_;
  Pixels frame_;
  int frame_end_ = 0;  // when the current frame ends, in milliseconds from the start of the film
  double time_ = 0;    // the current time, in milliseconds from the start of the film
};

// Downloads a film and plays it in the object's rectangle, without sound.
class VideoPlayer : public Graphic {
 public:
  std::string address;
  float volume = 1;  // has no effect, since films have no sound
  bool playWhenPrepared = true;
  Event<> Prepared;  // raised when the film can be played; never raised if the download fails

  void Prepare();  // stops the current film, and begins to download `address`
  void Play();
  void Pause();
  void Stop();
  bool playing() const { return film_ && should_play_; }
  bool paused() const { return film_ && !should_play_; }

  void OnAnimate() override;
  void OnHidden() override { Stop(); }
  void OnDraw(Painter& painter) override;
  void OnDestroyed() override { Stop(); }

 private:
  std::unique_ptr<HttpRequest> request_;
  std::unique_ptr<Film> film_;
  bool should_play_ = false;  // true: the film plays now, or will play when it is downloaded
  SDL_Texture* texture_ = nullptr;
  // The value of Window::texture_generation() when texture_ was made. If the window's value has changed since then,
  // texture_ is no longer valid.
  int texture_generation_ = 0;
  bool frame_changed_ = false;  // the current frame isn't in the texture yet
};

}  // namespace engine
