#include "content/tool/ogg.h"

#include <algorithm>
#include <stdexcept>

#include <vorbis/vorbisenc.h>

namespace content {

std::string ToOgg(const std::array<Samples, 2>& channels) {
  constexpr float Quality = 0.1f;
  vorbis_info info;
  vorbis_info_init(&info);
  if (vorbis_encode_init_vbr(&info, 2, Track::Rate, Quality))
    throw std::runtime_error("Vorbis does not support this sample rate");
  vorbis_dsp_state encoder;
  vorbis_analysis_init(&encoder, &info);
  vorbis_block block;
  vorbis_block_init(&encoder, &block);
  ogg_stream_state stream;
  ogg_stream_init(&stream, 1);
  std::string file;
  const auto write = [&](auto next_page) {
    for (ogg_page page; next_page(&stream, &page);) {
      file.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
      file.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
    }
  };

  vorbis_comment comment;
  vorbis_comment_init(&comment);
  ogg_packet packet, comments, codebooks;
  vorbis_analysis_headerout(&encoder, &comment, &packet, &comments, &codebooks);
  for (ogg_packet* header : {&packet, &comments, &codebooks}) ogg_stream_packetin(&stream, header);
  write(ogg_stream_flush);

  constexpr size_t MaxCount = 4096;  // samples of each channel that are encoded at once
  const auto encode = [&](size_t position, size_t count) {
    float** const buffer = vorbis_analysis_buffer(&encoder, MaxCount);
    for (size_t channel = 0; channel < 2; ++channel)
      std::copy_n(channels[channel].data() + position, count, buffer[channel]);
    vorbis_analysis_wrote(&encoder, static_cast<int>(count));
    while (vorbis_analysis_blockout(&encoder, &block) == 1) {
      vorbis_analysis(&block, nullptr);
      vorbis_bitrate_addblock(&block);
      while (vorbis_bitrate_flushpacket(&encoder, &packet)) ogg_stream_packetin(&stream, &packet);
      write(ogg_stream_pageout);
    }
  };
  const size_t sample_count = channels[0].size();
  for (size_t position = 0; position < sample_count; position += MaxCount)
    encode(position, std::min(sample_count - position, MaxCount));
  encode(sample_count, 0);  // a count of 0 ends the stream
  ogg_stream_clear(&stream);
  vorbis_block_clear(&block);
  vorbis_dsp_clear(&encoder);
  vorbis_comment_clear(&comment);
  vorbis_info_clear(&info);
  return file;
}

}  // namespace content
