#include "content/tool/svg_to_png.h"

#include <cmath>
#include <memory>

#include <librsvg/rsvg.h>

#include "engine/bundle.h"

namespace content {
namespace {

template <class T, auto Free>
struct Deleter {
  void operator()(T* object) const { Free(object); }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Deleter<T, Free>>;

}  // namespace

// Returns a tEXt chunk, in which a PNG file stores a keyword and its value. `text` contains both, with a zero byte
// between them.
static std::string ToTextChunk(const std::string& text) {
  const auto to_bytes = [](size_t value) {
    std::string bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(value >> shift);
    return bytes;
  };
  const std::string type_and_text = "tEXt" + text;
  return to_bytes(text.size()) + type_and_text + to_bytes(engine::Bundle::Crc(type_and_text));
}

// Copies the attribute "border" from the SVG to the PNG, if there is one. It is the number of pixels at each edge that
// keep their size when the game stretches the picture.
static void AddBorder(std::string& png, const std::string& svg) {
  constexpr std::string_view BorderAttribute = " border=\"";
  constexpr size_t HeaderSize = 33;  // bytes of the signature and the chunk IHDR, with which every PNG file begins
  const size_t attribute = svg.substr(0, svg.find('>')).find(BorderAttribute);
  if (attribute == svg.npos) return;
  const size_t begin = attribute + BorderAttribute.size();
  // Ends with a space, so that the game doesn't read the checksum that follows as further digits of the number.
  const std::string border = svg.substr(begin, svg.find('"', begin) - begin) + " ";
  png.insert(HeaderSize, ToTextChunk("Border" + std::string(1, '\0') + border));
}

// The PNG's size in pixels is the SVG's width and height. If the SVG doesn't specify them, it is the size of the
// viewBox.
std::string SvgToPng(const std::string& svg) {
  GError* error = nullptr;
  const Owned<RsvgHandle, g_object_unref> picture(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
  if (!picture) {
    const std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(message);
  }
  gboolean has_box = false;
  RsvgRectangle box, area{};
  rsvg_handle_get_intrinsic_dimensions(picture.get(), nullptr, nullptr, nullptr, nullptr, &has_box, &box);
  if (!has_box) throw std::runtime_error("the picture has no viewBox");
  if (!rsvg_handle_get_intrinsic_size_in_pixels(picture.get(), &area.width, &area.height)) {
    area.width = box.width;
    area.height = box.height;
  }

  const Owned<cairo_surface_t, cairo_surface_destroy> surface(cairo_image_surface_create(
      CAIRO_FORMAT_ARGB32, static_cast<int>(std::lround(area.width)), static_cast<int>(std::lround(area.height))));
  const Owned<cairo_t, cairo_destroy> canvas(cairo_create(surface.get()));
  rsvg_handle_render_document(picture.get(), canvas.get(), &area, nullptr);

  std::string png;
  const auto write = [](void* out, const unsigned char* data, unsigned length) {
    static_cast<std::string*>(out)->append(reinterpret_cast<const char*>(data), length);
    return CAIRO_STATUS_SUCCESS;
  };
  if (cairo_surface_write_to_png_stream(surface.get(), write, &png) != CAIRO_STATUS_SUCCESS)
    throw std::runtime_error("the picture can't be drawn");
  AddBorder(png, svg);
  return png;
}

}  // namespace content
