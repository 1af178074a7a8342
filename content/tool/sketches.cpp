#include "content/tool/sketches.h"

#include <sstream>

#include <fmt/format.h>

namespace content {
namespace {

// Reads the pairs name="value" of a tag.
Values Attributes(std::string_view tag) {
  Values values;
  while (true) {
    const size_t equals = tag.find("=\""), end = tag.find('"', equals + 2);
    if (equals == tag.npos || end == tag.npos) return values;
    const size_t name = tag.find_last_of(" \n\t", equals) + 1;
    values[std::string(tag.substr(name, equals - name))] = tag.substr(equals + 2, end - equals - 2);
    tag.remove_prefix(end + 1);
  }
}

// Removes the value and returns it. Returns an empty text if there is none.
std::string Take(Values& values, std::string_view name) {
  const auto found = values.find(name);
  if (found == values.end()) return "";
  return std::move(values.extract(found).mapped());
}

Rgb ParseRgb(std::string_view text) {
  Rgb color{};
  if (text.size() != 7 || std::sscanf(std::string(text).c_str(), "#%2x%2x%2x", &color[0], &color[1], &color[2]) != 3)
    throw std::runtime_error(std::string(text) + " is no colour");
  return color;
}

Rgb Mix(const Rgb& color, const Rgb& other, float share) {
  Rgb mixed;
  for (size_t i = 0; i < 3; ++i)
    mixed[i] = static_cast<int>(static_cast<float>(color[i]) * (1 - share) + static_cast<float>(other[i]) * share);
  return mixed;
}

// Light shades are mixed with the colour of paper, dark ones with that of ink, so that all pictures match.
Rgb Shade(const Rgb& color, std::string_view shade) {
  constexpr Rgb Paper{255, 250, 232}, Ink{43, 30, 84};
  if (shade == "pale") return Mix(color, Paper, 0.7f);
  if (shade == "light") return Mix(color, Paper, 0.38f);
  if (shade == "dark") return Mix(color, Ink, 0.25f);
  if (shade == "deep") return Mix(color, Ink, 0.5f);
  throw std::runtime_error("there is no shade " + std::string(shade));
}

}  // namespace

void Sketches::ReadPalette(std::string_view text) {
  std::istringstream lines{std::string(text)};
  for (std::string name, value; lines >> name >> value;) colors_[name] = ParseRgb(value);
}

void Sketches::ReadParts(std::string_view text) {
  constexpr std::string_view Begin = "<part ", End = "</part>";
  for (size_t begin = text.find(Begin); begin != text.npos; begin = text.find(Begin, begin)) {
    const size_t tag_end = text.find('>', begin), end = text.find(End, begin);
    if (end == text.npos || tag_end > end) throw std::runtime_error("a part has no end");
    Part part{
        Attributes(text.substr(begin, tag_end - begin)), std::string(text.substr(tag_end + 1, end - tag_end - 1))};
    const std::string name = Take(part.defaults, "name");
    if (!parts_.emplace(name, std::move(part)).second) throw std::runtime_error("there are two parts " + name);
    begin = end;
  }
}

std::map<std::string, Values> Sketches::Parts() const {
  std::map<std::string, Values> parts;
  for (const auto& [name, part] : parts_) parts[name] = part.defaults;
  return parts;
}

std::string Sketches::Draw(std::string_view sketch, const Values& values) const {
  std::string svg = Paint(Expand(Fill(sketch, values, Unknown::Throws), 0));
  const size_t root = svg.find("<svg ");
  if (root == svg.npos) throw std::runtime_error("the picture has no <svg …>");
  const size_t content = svg.find('>', root) + 1;
  if (const auto common = parts_.find("common"); common != parts_.end())
    svg.insert(content, Paint(common->second.drawing));
  return svg.insert(root + 5, R"(xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" )");
}

std::string Sketches::Expand(std::string_view sketch, int depth) const {
  constexpr std::string_view Begin = "<use part=";
  if (depth > 20) throw std::runtime_error("a part draws itself");
  std::string expanded;
  for (size_t begin = sketch.find(Begin); begin != sketch.npos; begin = sketch.find(Begin)) {
    const size_t end = sketch.find("/>", begin);
    if (end == sketch.npos || sketch.find('>', begin) < end) throw std::runtime_error("a use of a part has no end");
    Values values = Attributes(sketch.substr(begin, end - begin));
    const std::string name = Take(values, "part"), transform = Take(values, "transform"),
                      opacity = Take(values, "opacity");
    const auto part = parts_.find(name);
    if (part == parts_.end()) throw std::runtime_error("there is no part " + name);
    for (const auto& [value, _] : values)
      if (!part->second.defaults.contains(value))
        throw std::runtime_error(fmt::format("part {} has no {}", name, value));
    values.insert(part->second.defaults.begin(), part->second.defaults.end());
    expanded.append(sketch.substr(0, begin)) += "<g";
    if (!transform.empty()) expanded += fmt::format(" transform=\"{}\"", transform);
    if (!opacity.empty()) expanded += fmt::format(" opacity=\"{}\"", opacity);
    expanded += '>' + Expand(Fill(part->second.drawing, values, Unknown::Throws), depth + 1) + "</g>";
    sketch.remove_prefix(end + 2);
  }
  return expanded.append(sketch);
}

std::string Sketches::Paint(std::string_view svg) const {
  std::string painted;
  for (size_t begin = svg.find('$'); begin != svg.npos; begin = svg.find('$')) {
    painted.append(svg.substr(0, begin));
    svg.remove_prefix(begin + 1);
    const std::string_view name = svg.substr(0, svg.find_first_not_of("abcdefghijklmnopqrstuvwxyz-"));
    const size_t dash = name.find('-');
    const auto found = colors_.find(name.substr(0, dash));
    if (found == colors_.end()) throw std::runtime_error("the palette has no " + std::string(name));
    Rgb color = found->second;
    std::istringstream shades{std::string(name.substr(std::min(dash, name.size() - 1) + 1))};
    for (std::string shade; dash != name.npos && std::getline(shades, shade, '-');) color = Shade(color, shade);
    painted += fmt::format("#{:02x}{:02x}{:02x}", color[0], color[1], color[2]);
    svg.remove_prefix(name.size());
  }
  return painted.append(svg);
}

}  // namespace content
