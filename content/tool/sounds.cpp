#include "content/tool/sounds.h"

#include <cmath>
#include <sstream>
#include <stdexcept>
#include <vector>

#include "content/tool/track.h"

namespace content {
namespace {

// Half tones above C0, from a text such as "F#3".
float Pitch(std::string_view name) {
  constexpr std::string_view Keys = "C D EF G A B";
  const size_t key = name.empty() || name[0] == ' ' ? Keys.npos : Keys.find(name[0]);
  const int black = name.size() == 3 ? (name[1] == '#') - (name[1] == 'b') : 0;
  if (key == Keys.npos || name.size() != 2u + (black != 0) || name.back() < '0' || name.back() > '9')
    throw std::runtime_error("there is no note " + std::string(name));
  return static_cast<float>(static_cast<int>(key) + black + 12 * (name.back() - '0'));
}
// Takes the number behind the mark off the note's end.
int TakeNumber(std::string& note, char mark) {
  const size_t at = note.rfind(mark);
  if (at == note.npos) return 1;
  const int number = std::stoi(note.substr(at + 1));
  note.resize(at);
  if (number < 1) throw std::runtime_error("a note can't last so long");
  return number;
}

// "(C3 C3/2)x8" as the notes that it stands for, the innermost groups first.
std::string Unfold(std::string line) {
  for (size_t end = line.find(")x"); end != line.npos; end = line.find(")x")) {
    const size_t begin = line.rfind('(', end);
    if (begin == line.npos) throw std::runtime_error("a group begins with (");
    const std::string notes = line.substr(begin + 1, end - begin - 1) + " ";
    size_t digits = 0;
    std::string all;
    for (int times = std::stoi(line.substr(end + 2), &digits); times > 0; --times) all += notes;
    line.replace(begin, end + 2 + digits - begin, all);
  }
  return line;
}

}  // namespace

std::string ToWav(const std::string& line) {
  Track track;
  std::istringstream words(Unfold(line));
  double beats = 0;
  if (!(words >> beats) || beats < 20) throw std::runtime_error("a sound begins with its beats per minute");
  const double beat = 60 / beats;
  const Instrument* instrument = nullptr;
  float loudness = 1;
  double time = 0, length = 0;  // of the voice, and of the first one
  Track::Kind kind = Track::Kind::Sound;
  const auto end_voice = [&] {
    if (length == 0) length = time;
    if (kind == Track::Kind::Music && std::abs(time - length) > 0.001)
      throw std::runtime_error("a voice of a loop has " + std::to_string(time / beat) + " beats");
  };
  for (std::string word; words >> word;) {
    if (word == "|") {
      end_voice();
      instrument = nullptr, loudness = 1, time = 0;
    } else if (word == "loop") {
      kind = Track::Kind::Music;
    } else if (word == "soft") {
      kind = Track::Kind::Soft;
    } else if (!instrument && word.size() == 1 && word[0] >= '1' && word[0] <= '9') {
      loudness = static_cast<float>(word[0] - '0') / 5;
    } else if (!instrument) {
      instrument = FindInstrument(word);
      if (!instrument) throw std::runtime_error("there is no instrument " + word);
    } else {
      const int times = TakeNumber(word, 'x'), parts = TakeNumber(word, '/'), long_beats = TakeNumber(word, '*');
      const double lasts = beat * long_beats / parts;
      for (int i = 0; i < times; ++i, time += lasts) {
        if (word.find('~') != word.npos) {
          std::vector<float> broken;
          std::istringstream tones(word);
          for (std::string tone; std::getline(tones, tone, '~');) broken.push_back(Pitch(tone));
          for (size_t step = 0; static_cast<double>(step) * beat / 2 < lasts - 0.001; ++step) {
            const float pitch = broken[step % broken.size()];
            track.Play(*instrument, {pitch, pitch, time + static_cast<double>(step) * beat / 2, beat / 2, loudness});
          }
          continue;
        }
        std::istringstream tones(word);
        for (std::string tone; word != "-" && std::getline(tones, tone, '+');) {
          const size_t slide = tone.find('>');
          const float from = Pitch(tone.substr(0, slide));
          const float to = slide == tone.npos ? from : Pitch(tone.substr(slide + 1));
          track.Play(*instrument, {from, to, time, lasts, loudness});
        }
      }
    }
  }
  end_voice();
  return track.ToWav(kind, length);
}

}  // namespace content
