#include "content/tool/sounds.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "content/tool/ogg.h"

namespace content {
namespace {

// Removes the name of a note, such as "F#", from the text's beginning. Returns how many half tones the note is above C.
int TakeNoteName(std::string_view& text) {
  constexpr std::string_view Names = "C D EF G A B";  // one character for each half tone
  const size_t half_tones = text.empty() || text[0] == ' ' ? Names.npos : Names.find(text[0]);
  if (half_tones == Names.npos) throw std::runtime_error("there is no note " + std::string(text));
  text.remove_prefix(1);
  const int accidental = text.empty() ? 0 : (text[0] == '#') - (text[0] == 'b');
  if (accidental) text.remove_prefix(1);
  return static_cast<int>(half_tones) + accidental;
}

struct Chord {
  double end = 0;          // when the chord ends, in beats from the start of the sound
  int root = 0;            // half tones above C
  std::vector<int> tones;  // half tones above the root

  Chord(std::string_view name, double end) : end(end) {
    std::string_view kind_name = name;
    root = TakeNoteName(kind_name);  // leaves the kind of the chord, such as "m7" for the chord "Am7"
    static const std::map<std::string_view, std::vector<int>> kinds{{"", {0, 4, 7}}, {"m", {0, 3, 7}},
        {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}}, {"M7", {0, 4, 7, 11}}, {"6", {0, 4, 7, 9}}, {"m6", {0, 3, 7, 9}},
        {"o", {0, 3, 6}}, {"o7", {0, 3, 6, 9}}, {"+", {0, 4, 8}}, {"s", {0, 5, 7}}};
    const auto kind = kinds.find(kind_name);
    if (kind == kinds.end()) throw std::runtime_error("there is no chord " + std::string(name));
    tones = kind->second;
  }

  // Returns how many half tones a note of this chord is above C0. The letter "r" stands for the chord's root, and "f"
  // for its fifth. The letters "a" to "d" stand for the chord's four lowest notes from the octave's C upwards. For the
  // chord G, "a4" is D4, "b4" is G4, "c4" is B4, and "d4" is D5.
  int PitchOf(char letter, int octave) const {
    if (letter == 'r' || letter == 'f') {
      // The octave of these bass notes begins at E instead of C: "r2" and "f2" lie between E2 and Eb3.
      constexpr int E = 4;  // half tones above C
      return 12 * octave + E + (root + (letter == 'f' ? tones[2] : 0) + 12 - E) % 12;
    }
    std::vector<int> notes;  // half tones above C
    for (const int tone : tones) notes.push_back((root + tone + 12) % 12);
    std::ranges::sort(notes);
    const auto index = static_cast<size_t>(letter - 'a');
    return 12 * (octave + static_cast<int>(index / notes.size())) + notes[index % notes.size()];
  }
};

// Returns the number whose first digit is at `position`. Sets `length` to the number of its digits.
int NumberAt(const std::string& text, size_t position, size_t* length = nullptr) {
  const char* const begin = text.data() + position;
  int number = 0;
  const auto [end, error] = std::from_chars(begin, text.data() + text.size(), number);
  if (error != std::errc()) throw std::runtime_error("there must be a number after " + text.substr(0, position));
  if (number < 1) throw std::runtime_error("the numbers in notes must be at least 1");
  if (length) *length = end - begin;
  return number;
}

// Removes the mark and the number after it from the end of the note, and returns the number. Returns 1 if the note does
// not have the mark. For example, the mark '*' changes "C5*2" to "C5", and the result is 2.
int TakeNumber(std::string& note, char mark) {
  const size_t position = note.rfind(mark);
  if (position == note.npos) return 1;
  const int number = NumberAt(note, position + 1);
  note.resize(position);
  return number;
}

// Writes out repeated groups: "(C3 C3/2)x2" becomes "C3 C3/2 C3 C3/2". Begins with the innermost groups.
std::string ExpandGroups(std::string line) {
  for (size_t end = line.find(")x"); end != line.npos; end = line.find(")x")) {
    const size_t begin = line.rfind('(', end);
    if (begin == line.npos) throw std::runtime_error("a group must begin with (");
    const std::string notes = line.substr(begin + 1, end - begin - 1) + " ";
    size_t digits = 0;
    std::string repeated;
    for (int times = NumberAt(line, end + 2, &digits); times > 0; --times) repeated += notes;
    line.replace(begin, end + 2 + digits - begin, repeated);
  }
  return line;
}

// Returns how many half tones a note is above C0. The note is either a pitch, such as "F#3", or a note of the chord at
// this beat, such as "a4".
int PitchOf(std::string_view name, const std::vector<Chord>& chords, double beat) {
  const char letter = name.empty() ? ' ' : name[0];
  const bool is_chord_note = std::string_view("abcdrf").find(letter) != name.npos;
  std::string_view octave_text = is_chord_note ? name.substr(1) : name;
  const int half_tones = is_chord_note ? 0 : TakeNoteName(octave_text);  // leaves only the octave
  if (octave_text.size() != 1 || octave_text[0] < '0' || octave_text[0] > '9')
    throw std::runtime_error("there is no note " + std::string(name));
  const int octave = octave_text[0] - '0';
  if (!is_chord_note) return 12 * octave + half_tones;
  const auto chord = std::ranges::find_if(chords, [&](const Chord& candidate) { return candidate.end > beat + 0.001; });
  if (chord == chords.end()) throw std::runtime_error("there is no chord for " + std::string(name));
  return chord->PitchOf(letter, octave);
}

// The options of a sound, such as "loop". They stand between the beats per minute and the first voice.
struct Options {
  Track::Kind kind = Track::Kind::Sound;
  bool has_swing = false;

  // Returns false if the word is not an option.
  bool Read(std::string_view word) {
    if (word == "loop")
      kind = Track::Kind::Music;
    else if (word == "soft")
      kind = Track::Kind::SoftSound;
    else if (word == "swing")
      has_swing = true;
    else
      return false;
    return true;
  }
};

// Reads the voices of a line word by word, and adds their notes to a track. sounds.h describes the format.
class VoiceReader {
 public:
  VoiceReader(double tempo, const Options& options) : track_(options.kind), tempo_(tempo), options_(options) {}

  void Read(std::string word) {
    if (word == "|") {
      EndVoice();
    } else if (word.size() == 1 && word[0] >= '1' && word[0] <= '9') {
      loudness_ = static_cast<float>(word[0] - '0') / 5;
    } else if (std::exchange(at_voice_start_, false)) {
      instrument_ = FindInstrument(word);
      if (!instrument_ && word != "chords") throw std::runtime_error("there is no instrument " + word);
    } else {
      // "C5*3/2x4" is a C5 that lasts 3/2 beats and is played 4 times. The last number must be removed first.
      const int repetitions = TakeNumber(word, 'x');
      const int divisor = TakeNumber(word, '/');
      const int beats = TakeNumber(word, '*');
      for (int i = 0; i < repetitions; ++i) AddNotes(word, static_cast<double>(beats) / divisor);
    }
  }

  std::array<Samples, 2> Mix() && {
    EndVoice();
    if (length_ == 0) throw std::runtime_error("a sound needs an instrument and notes");
    return std::move(track_).Mix(60 / tempo_ * length_);
  }

 private:
  // Adds the notes of a word such as "C4+E4", which sound together. In the silent voice "chords", the word is a chord
  // such as "Am", which the other voices use.
  void AddNotes(const std::string& word, double beats) {
    const double start_beat = beat_, start = ToSeconds(start_beat);
    beat_ += beats;
    if (!instrument_) {
      chords_.emplace_back(word, beat_);
      return;
    }
    if (word == "-") return;
    const float stress = start_beat == std::floor(start_beat) ? 1 : 0.85f;  // notes that begin on a beat are louder
    std::istringstream notes(word);
    for (std::string note; std::getline(notes, note, '+');) {
      const size_t slide = note.find('>');
      const int start_pitch = PitchOf(note.substr(0, slide), chords_, start_beat);
      const int end_pitch = slide == note.npos ? start_pitch : PitchOf(note.substr(slide + 1), chords_, start_beat);
      track_.AddNote(*instrument_, {.start_pitch = static_cast<float>(start_pitch),
                                       .end_pitch = static_cast<float>(end_pitch),
                                       .start = start,
                                       .length = ToSeconds(beat_) - start,
                                       .loudness = stress * loudness_});
    }
  }

  void EndVoice() {
    if (length_ == 0) length_ = beat_;
    if (options_.kind == Track::Kind::Music && std::abs(beat_ - length_) > 0.001)
      throw std::runtime_error(
          "all voices of a loop must be equally long, but one has " + std::to_string(beat_) + " beats");
    at_voice_start_ = true;
    instrument_ = nullptr;
    loudness_ = 1;
    beat_ = 0;
  }

  // Swing delays a note that begins between two beats. The delay is 0.12 beats halfway between them, and less near a
  // beat.
  double ToSeconds(double beat) const {
    const double fraction = beat - std::floor(beat);
    return 60 / tempo_ * (beat + (options_.has_swing ? 0.24 * std::min(fraction, 1 - fraction) : 0));
  }

  Track track_;
  const double tempo_;  // beats per minute
  const Options options_;
  std::vector<Chord> chords_;
  double length_ = 0;  // length of the sound in beats, which is the length of its first voice
  // The current voice:
  bool at_voice_start_ = true;              // the next word is the name of the instrument
  const Instrument* instrument_ = nullptr;  // null for the voice "chords"
  float loudness_ = 1;
  double beat_ = 0;  // where the next note begins
};

}  // namespace

std::array<Samples, 2> Synthesize(const std::string& line) {
  std::istringstream words(ExpandGroups(line));
  double tempo = 0;
  if (!(words >> tempo) || tempo < 20)
    throw std::runtime_error("a sound must begin with its beats per minute, at least 20");
  Options options;
  std::string word;
  while (words >> word && options.Read(word)) continue;
  VoiceReader voices(tempo, options);
  for (; words; words >> word) voices.Read(word);  // `word` already holds the first word after the options
  return std::move(voices).Mix();
}

std::string NotesToOgg(const std::string& line) { return ToOgg(Synthesize(line)); }

}  // namespace content
