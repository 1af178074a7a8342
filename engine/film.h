#pragma once
// Short films: animated WebP pictures.
#include "engine/graphics.h"
#include "engine/http.h"
#include "engine/window.h"

struct WebPAnimDecoder;

namespace engine {

// Read from one frame to the next. Throws when the bytes are no film.
class Film {
 public:
  explicit Film(std::string bytes);
  ~Film();
  Film(const Film&) = delete;

  // False when the same frame is seen as before. Behind the last one it begins again.
  bool GoOn(float seconds);
  const Pixels& frame() const { return frame_; }

 private:
  void Next();

  const std::string bytes_;
  WebPAnimDecoder* const decoder_;
  Pixels frame_;
  int until_ = 0;    // when the frame ends, in milliseconds
  double time_ = 0;  // the same way
};

// Plays the film of an address in its rectangle, without sound. What can't be fetched or read is never prepared.
class VideoPlayer : public Graphic {
 public:
  std::string address;
  float volume = 1;
  bool playWhenPrepared = true;
  Event<> Prepared;

  void Prepare();  // takes up the address, also in the middle of another film
  void Play();
  void Pause();
  void Stop();
  bool playing() const { return film_ && plays_; }
  bool paused() const { return film_ && !plays_; }

  void OnAnimate() override;
  void OnHidden() override { Stop(); }
  void OnDraw(Painter& painter) override;
  void OnDestroyed() override { Stop(); }

 private:
  std::unique_ptr<HttpRequest> request_;
  std::unique_ptr<Film> film_;
  bool plays_ = false;  // or does as soon as it is prepared
  SDL_Texture* texture_ = nullptr;
  int opened_ = 0;      // the window that it belongs to
  bool fresh_ = false;  // the frame isn't in the texture yet
};

}  // namespace engine
