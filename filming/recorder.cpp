#include "filming/recorder.h"

#include <stdexcept>

#include <webp/encode.h>
#include <webp/mux.h>

namespace filming {

static WebPAnimEncoder* Open(int width, int height) {
  WebPAnimEncoderOptions options;
  WebPAnimEncoderOptionsInit(&options);
  return WebPAnimEncoderNew(width, height, &options);
}

Recorder::Recorder(int width, int height) : encoder_(Open(width, height)) {}
Recorder::~Recorder() { WebPAnimEncoderDelete(encoder_); }

void Recorder::ThrowUnless(int succeeded) const {
  if (!succeeded) throw std::runtime_error(WebPAnimEncoderGetError(encoder_));
}

void Recorder::Add(engine::Pixels frame, int duration_ms) {
  WebPConfig config;
  WebPConfigInit(&config);
  config.quality = 40;
  config.method = 2;
  WebPPicture picture;
  WebPPictureInit(&picture);
  picture.use_argb = 1;
  picture.width = frame.width;
  picture.height = frame.height;
  picture.argb = frame.colors.data();
  picture.argb_stride = frame.width;
  const int added = WebPAnimEncoderAdd(encoder_, &picture, next_frame_time_, &config);
  WebPPictureFree(&picture);
  ThrowUnless(added);
  next_frame_time_ += duration_ms;
}

std::string Recorder::Finish() {
  WebPData film;
  WebPDataInit(&film);
  // The call without a picture tells the encoder when the last frame ends.
  ThrowUnless(
      WebPAnimEncoderAdd(encoder_, nullptr, next_frame_time_, nullptr) && WebPAnimEncoderAssemble(encoder_, &film));
  std::string bytes(reinterpret_cast<const char*>(film.bytes), film.size);
  WebPDataClear(&film);
  return bytes;
}

}  // namespace filming
