#include "engine/film.h"

#include <webp/demux.h>

#include "engine/draw.h"
#include "engine/engine.h"

COMPONENT(engine::VideoPlayer, engine::Graphic) { FIELDS(address, volume, playWhenPrepared) }

namespace engine {

// ---- Film ----

void Film::DeleteDecoder::operator()(WebPAnimDecoder* decoder) const { WebPAnimDecoderDelete(decoder); }

static WebPAnimDecoder* Open(const std::string& bytes) {
  WebPAnimDecoderOptions options;
  WebPAnimDecoderOptionsInit(&options);
  options.color_mode = MODE_BGRA;
  const WebPData data{reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()};
  WebPAnimDecoder* decoder = WebPAnimDecoderNew(&data, &options);
  return decoder ? decoder : throw std::runtime_error("no film");
}

Film::Film(std::string bytes) : bytes_(std::move(bytes)), decoder_(Open(bytes_)) {
  WebPAnimInfo info;
  WebPAnimDecoderGetInfo(decoder_.get(), &info);
  frame_.width = static_cast<int>(info.canvas_width);
  frame_.height = static_cast<int>(info.canvas_height);
  DecodeNextFrame();
}

void Film::DecodeNextFrame() {
  if (!WebPAnimDecoderHasMoreFrames(decoder_.get())) {
    WebPAnimDecoderReset(decoder_.get());
    frame_end_ = 0;
    time_ = 0;
  }
  std::uint8_t* colors = nullptr;
  if (!WebPAnimDecoderGetNext(decoder_.get(), &colors, &frame_end_)) throw std::runtime_error("the film is damaged");
  const auto* pixels = reinterpret_cast<const std::uint32_t*>(colors);
  frame_.colors.assign(pixels, pixels + frame_.width * frame_.height);
}

bool Film::Advance(float seconds) {
  time_ += std::min(seconds, 1.f) * 1000;
  bool changed = false;
  // Limited to 100 frames, since the loop would never end if all frames of a faulty film lasted 0 milliseconds.
  for (int decodes_left = 100; time_ >= frame_end_ && decodes_left > 0; --decodes_left) {
    DecodeNextFrame();
    changed = true;
  }
  return changed;
}

// ---- VideoPlayer ----

void VideoPlayer::Prepare() {
  Stop();
  should_play_ = playWhenPrepared;
  request_ = std::make_unique<HttpRequest>(address);
}

void VideoPlayer::Play() {
  if (!film_ && !request_) Prepare();
  should_play_ = true;
}

void VideoPlayer::Pause() { should_play_ = false; }

void VideoPlayer::Stop() {
  request_.reset();
  film_.reset();
  if (texture_ && texture_generation_ == Window::texture_generation()) Window::Free(texture_);
  texture_ = nullptr;
  RequestRedraw();
}

void VideoPlayer::OnAnimate() {
  try {
    if (request_ && request_->done()) {
      const auto request = std::move(request_);
      if (!request->succeeded()) throw std::runtime_error(request->error());
      film_ = std::make_unique<Film>(request->body());
      frame_changed_ = true;
      RequestRedraw();
      Prepared();
    } else if (playing() && film_->Advance(elapsed())) {
      frame_changed_ = true;
      RequestRedraw();
    }
  } catch (const std::exception& fault) {
    LogError("no film at " + address + ": " + fault.what());
    Stop();
  }
}

void VideoPlayer::OnDraw(Painter& painter) {
  if (!film_) return;
  const Pixels& frame = film_->frame();
  if (!texture_ || texture_generation_ != Window::texture_generation()) {
    texture_ = Window::MakeTexture(frame.width, frame.height);
    texture_generation_ = Window::texture_generation();
    frame_changed_ = true;
  }
  if (std::exchange(frame_changed_, false)) Window::Write(texture_, 0, 0, frame);
  painter.Draw(painter.look().area, color, texture_);
}

}  // namespace engine
