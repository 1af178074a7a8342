#include "content/tool/svg_expander.h"

#include <sstream>

#include <fmt/format.h>

namespace content {
namespace {

// Returns the attributes of a tag, which are pairs such as name="value".
Values ReadAttributes(std::string_view tag) {
  Values values;
  while (true) {
    const size_t equals = tag.find("=\""), end = tag.find('"', equals + 2);
    if (equals == tag.npos || end == tag.npos) return values;
    const size_t begin = tag.find_last_of(" \n\t", equals) + 1;
    values[std::string(tag.substr(begin, equals - begin))] = tag.substr(equals + 2, end - equals - 2);
    tag.remove_prefix(end + 1);
  }
}

// Removes the value with this name from `values`, and returns it. Returns an empty text if there is no such value.
std::string TakeValue(Values& values, std::string_view name) {
  const auto found = values.find(name);
  if (found == values.end()) return "";
  return std::move(values.extract(found).mapped());
}

Rgb ParseRgb(std::string_view text) {
  Rgb color{};
  if (text.size() != 7 || std::sscanf(std::string(text).c_str(), "#%2x%2x%2x", &color[0], &color[1], &color[2]) != 3)
    throw std::runtime_error(std::string(text) + " is not a colour such as #ff8040");
  return color;
}

Rgb Mix(const Rgb& color, const Rgb& other, float share) {
  Rgb mixed;
  for (size_t i = 0; i < 3; ++i)
    mixed[i] = static_cast<int>(static_cast<float>(color[i]) * (1 - share) + static_cast<float>(other[i]) * share);
  return mixed;
}

// Returns a lighter shade by mixing the colour with Paper, or a darker shade by mixing it with Ink.
Rgb ToShade(const Rgb& color, std::string_view shade) {
  constexpr Rgb Paper{255, 250, 232}, Ink{43, 30, 84};
  if (shade == "pale") return Mix(color, Paper, 0.7f);
  if (shade == "light") return Mix(color, Paper, 0.38f);
  if (shade == "dark") return Mix(color, Ink, 0.25f);
  if (shade == "deep") return Mix(color, Ink, 0.5f);
  throw std::runtime_error("there is no shade " + std::string(shade));
}

}  // namespace

void SvgExpander::ReadPalette(std::string_view text) {
  std::istringstream lines{std::string(text)};
  for (std::string name, value; lines >> name >> value;) colors_[name] = ParseRgb(value);
}

void SvgExpander::ReadParts(std::string_view text) {
  constexpr std::string_view Begin = "<part ", End = "</part>";
  for (size_t begin = text.find(Begin); begin != text.npos; begin = text.find(Begin, begin)) {
    const size_t tag_end = text.find('>', begin), end = text.find(End, begin);
    if (end == text.npos || tag_end > end) throw std::runtime_error("<part …> has no </part>");
    Part part{
        ReadAttributes(text.substr(begin, tag_end - begin)), std::string(text.substr(tag_end + 1, end - tag_end - 1))};
    const std::string name = TakeValue(part.defaults, "name");
    if (!parts_.emplace(name, std::move(part)).second) throw std::runtime_error("two parts have the name " + name);
    begin = end;
  }
}

std::map<std::string, Values> SvgExpander::DefaultsOfParts() const {
  std::map<std::string, Values> defaults;
  for (const auto& [name, part] : parts_) defaults[name] = part.defaults;
  return defaults;
}

std::string SvgExpander::Expand(std::string_view picture, const Values& values) const {
  std::string svg = ReplaceColors(ReplaceParts(ReplacePlaceholders(picture, values, MissingValue::Throws), 0));
  const size_t root = svg.find("<svg ");
  if (root == svg.npos) throw std::runtime_error("the picture does not contain <svg …>");
  // Inserts the part "common", since every picture may use its styles and gradients.
  const size_t root_end = svg.find('>', root) + 1;
  if (const auto common = parts_.find("common"); common != parts_.end())
    svg.insert(root_end, ReplaceColors(common->second.svg));
  return svg.insert(root + 5, R"(xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" )");
}

std::string SvgExpander::ReplaceParts(std::string_view svg, int depth) const {
  constexpr std::string_view Begin = "<use part=";
  if (depth > 20) throw std::runtime_error("a part uses itself");
  std::string result;
  for (size_t begin = svg.find(Begin); begin != svg.npos; begin = svg.find(Begin)) {
    const size_t end = svg.find("/>", begin);
    if (end == svg.npos || svg.find('>', begin) < end) throw std::runtime_error("<use part=…> must end with />");
    Values values = ReadAttributes(svg.substr(begin, end - begin));
    const std::string name = TakeValue(values, "part");
    const std::string transform = TakeValue(values, "transform");
    const std::string opacity = TakeValue(values, "opacity");
    const auto part = parts_.find(name);
    if (part == parts_.end()) throw std::runtime_error("there is no part " + name);
    for (const auto& [attribute, _] : values)
      if (!part->second.defaults.contains(attribute))
        throw std::runtime_error(fmt::format("the part {} has no value {}", name, attribute));
    values.insert(part->second.defaults.begin(), part->second.defaults.end());
    result.append(svg.substr(0, begin)) += "<g";
    if (!transform.empty()) result += fmt::format(" transform=\"{}\"", transform);
    if (!opacity.empty()) result += fmt::format(" opacity=\"{}\"", opacity);
    result +=
        '>' + ReplaceParts(ReplacePlaceholders(part->second.svg, values, MissingValue::Throws), depth + 1) + "</g>";
    svg.remove_prefix(end + 2);
  }
  return result.append(svg);
}

std::string SvgExpander::ReplaceColors(std::string_view text) const {
  std::string result;
  for (size_t begin = text.find('$'); begin != text.npos; begin = text.find('$')) {
    result.append(text.substr(0, begin));
    text.remove_prefix(begin + 1);
    const std::string_view name = text.substr(0, text.find_first_not_of("abcdefghijklmnopqrstuvwxyz-"));
    std::istringstream words{std::string(name)};  // fox-dark-dark means the colour fox, darkened twice
    std::string word;
    std::getline(words, word, '-');
    const auto found = colors_.find(word);
    if (found == colors_.end()) throw std::runtime_error("the palette has no colour " + std::string(name));
    Rgb color = found->second;
    while (std::getline(words, word, '-')) color = ToShade(color, word);
    result += fmt::format("#{:02x}{:02x}{:02x}", color[0], color[1], color[2]);
    text.remove_prefix(name.size());
  }
  return result.append(text);
}

}  // namespace content
