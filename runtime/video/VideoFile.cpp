/*
 * Opens a film with FFmpeg, whose functions are looked up at run time, and decodes it. Each Stream
 * owns an opened file and a decoder of its own, so that reading the sound does not move the place
 * in the pictures. Advance fills one reused frame, which Time, ToPicture and ReadSamples then
 * read. Failures to open or convert become an AsyncError; a failure to read on or to decode ends
 * the stream as the end of the file does.
 */
#include "runtime/video/VideoFile.h"

#include "runtime/core/Async.h"

#include <cstring>
#include <dlfcn.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace Runtime {

namespace {

constexpr int64_t MostPixels = 4096 * 2160;
// Ten minutes of stereo: 600 * 48000 * 2 = 57.6 million samples, or 115.2 MB, for each track.
constexpr std::size_t MostSamples = 600 * VideoFile::SoundRate * VideoFile::SoundChannels, MostTracks = 4;
constexpr int RowAlignment = 64; // the scaler writes beyond the end of tightly packed rows

void Need(bool holds, const std::string& what) {
    if (!holds) throw AsyncError(AsyncError::Kind::Broken, "video: " + what);
}

// The libraries are opened once, at the first call, and stay open, because AV keeps the addresses.
// dlsym also searches what a library depends on, which is how the functions of avcodec and avutil
// are found. The major versions are those of the headers, whose structs this code reads directly.
void* Symbol(const char* name) {
    static void* const libraries[] = {
        dlopen("libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR), RTLD_LAZY), // and all that it needs
        dlopen("libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR), RTLD_LAZY),
        dlopen("libswresample.so." AV_STRINGIFY(LIBSWRESAMPLE_VERSION_MAJOR), RTLD_LAZY)};
    for (void* library : libraries)
        if (void* found = library ? dlsym(library, name) : nullptr) return found;
    throw AsyncError(AsyncError::Kind::Broken, std::string("video: FFmpeg is not installed, or lacks ") + name);
}

// AV(function)(arguments): looked up at its first call.
#define AV(function)                                                                                                   \
    ([] {                                                                                                              \
        static const auto found = reinterpret_cast<decltype(&::function)>(Symbol(#function));                          \
        return found;                                                                                                  \
    }())

// Most of these functions want the address of the pointer, to clear it; here that is only the
// parameter, since the unique_ptr is done with its own.
struct Free {
    void operator()(AVFormatContext* format) const { AV(avformat_close_input)(&format); }
    void operator()(AVCodecContext* codec) const { AV(avcodec_free_context)(&codec); }
    void operator()(AVPacket* packet) const { AV(av_packet_free)(&packet); }
    void operator()(AVFrame* frame) const { AV(av_frame_free)(&frame); }
    void operator()(SwsContext* scaler) const { AV(sws_freeContext)(scaler); }
    void operator()(SwrContext* resampler) const { AV(swr_free)(&resampler); }
};
template <class T>
using Held = std::unique_ptr<T, Free>;

// Without the two lists, a playlist that is named like a film would open other files.
Held<AVFormatContext> Open(const std::string& file) {
    AV(av_log_set_level)(AV_LOG_QUIET);
    AVDictionary* options = nullptr;
    AV(av_dict_set)(&options, "format_whitelist", "mov,matroska", 0);
    AV(av_dict_set)(&options, "protocol_whitelist", "file", 0);
    AVFormatContext* opened = nullptr;
    // The prefix makes FFmpeg take the name as a path, even if it has a colon in it. On failure
    // `opened` stays null.
    const int result = AV(avformat_open_input)(&opened, ("file:" + file).c_str(), nullptr, &options);
    AV(av_dict_free)(&options);
    Held<AVFormatContext> format(opened);
    // The order matters: the streams are looked at only if the file was opened.
    Need(result >= 0 && AV(avformat_find_stream_info)(opened, nullptr) >= 0, file + " cannot be read");
    return format;
}

std::vector<int> StreamsOf(const AVFormatContext& format, AVMediaType type) {
    std::vector<int> found;
    for (unsigned i = 0; i < format.nb_streams; ++i)
        if (format.streams[i]->codecpar->codec_type == type) found.push_back(int(i));
    return found;
}

}

// One stream of a file, decoded frame by frame.
class VideoFile::Stream {
public:
    Stream(Held<AVFormatContext> format, int index) : _format(std::move(format)), _stream(_format->streams[index]) {
        const AVCodec* decoder = AV(avcodec_find_decoder)(_stream->codecpar->codec_id);
        _codec.reset(AV(avcodec_alloc_context3)(decoder));
        Need(decoder && _codec && _packet && _frame, "no decoder");
        // Set before the decoder opens, so that it refuses larger pictures itself, before they
        // take up memory.
        _codec->max_pixels = MostPixels;
        Need(AV(avcodec_parameters_to_context)(_codec.get(), _stream->codecpar) >= 0 &&
                 AV(avcodec_open2)(_codec.get(), decoder, nullptr) >= 0,
             "the decoder refuses it");
    }

    const AVFormatContext& Format() const { return *_format; }

    // Makes the next frame the current one, or returns false at the end. A packet may yield no
    // frame or several, so the decoder is asked first and fed only when it answers EAGAIN. Packets
    // of other streams are dropped.
    bool Advance() {
        int result;
        while ((result = AV(avcodec_receive_frame)(_codec.get(), _frame.get())) == AVERROR(EAGAIN)) {
            const bool isEnd = AV(av_read_frame)(_format.get(), _packet.get()) < 0;
            if (isEnd || _packet->stream_index == _stream->index) // none gets out what the decoder still holds
                AV(avcodec_send_packet)(_codec.get(), isEnd ? nullptr : _packet.get());
            // The packet is reused, so what it holds must be let go in each round.
            AV(av_packet_unref)(_packet.get());
        }
        return result >= 0;
    }

    // Seconds since the start of the stream, which need not be at 0: with a time base of 1/90000,
    // a start of 9000 and a timestamp of 99000, it is 1.1 - 0.1 = 1.0. A missing timestamp counts
    // as 0.
    double Time() const {
        const auto seconds = [this](int64_t ticks) {
            return ticks == AV_NOPTS_VALUE ? 0 : double(ticks) * av_q2d(_stream->time_base);
        };
        return seconds(_frame->best_effort_timestamp) - seconds(_stream->start_time);
    }

    Picture ToPicture() {
        const int width = _frame->width, height = _frame->height;
        // The old scaler is handed over with release, because FFmpeg either returns it or frees it
        // and makes another, as when the size changes within the film.
        _scaler.reset(AV(sws_getCachedContext)(_scaler.release(), width, height, AVPixelFormat(_frame->format), width,
                                               height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        const Held<AVFrame> rgba(AV(av_frame_alloc)());
        Need(_scaler && rgba, "its pictures cannot be converted");
        rgba->format = AV_PIX_FMT_RGBA;
        rgba->width = width;
        rgba->height = height;
        Need(AV(av_frame_get_buffer)(rgba.get(), RowAlignment) >= 0, "no memory");

        // Contrast and saturation are in 16.16 fixed point, where 65536 stands for 1.0.
        constexpr int Unchanged = 1 << 16;
        const int* colors = AV(sws_getCoefficients)(_frame->colorspace);
        const auto setColors = AV(sws_setColorspaceDetails);
        // Takes the color matrix and range from the frame, as the scaler's defaults may not fit
        // it. The 1 asks for full range in the result.
        setColors(_scaler.get(), colors, _frame->color_range == AVCOL_RANGE_JPEG, colors, 1, 0, Unchanged, Unchanged);
        AV(sws_scale)(_scaler.get(), _frame->data, _frame->linesize, 0, height, rgba->data, rgba->linesize);

        Picture picture;
        picture.width = width;
        picture.height = height;
        picture.rgba.resize(std::size_t(width) * height * 4);
        // Copied row by row, for the scaler's rows are padded: at a width of 100, 400 bytes are
        // wanted from a row of at least 448.
        for (int y = 0; y < height; ++y)
            std::memcpy(&picture.rgba[y * width * 4], rgba->data[0] + y * rgba->linesize[0], width * 4);
        return picture;
    }

    // Decodes the stream from where it stands into interleaved 16-bit samples. The limit is
    // checked before each frame, so the last one may go a little beyond it.
    std::vector<int16_t> ReadSamples() {
        SwrContext* made = nullptr;
        AVChannelLayout stereo;
        AV(av_channel_layout_default)(&stereo, SoundChannels);
        const auto make = AV(swr_alloc_set_opts2);
        make(&made, &stereo, AV_SAMPLE_FMT_S16, SoundRate, &_codec->ch_layout, _codec->sample_fmt, _codec->sample_rate,
             0, nullptr);
        const Held<SwrContext> resampler(made);
        Need(made && AV(swr_init)(made) >= 0, "its sound cannot be converted");

        std::vector<int16_t> samples;
        const int channels = _codec->ch_layout.nb_channels, format = _codec->sample_fmt;
        while (samples.size() < MostSamples && Advance()) {
            // The resampler was set up for one layout and format and would misread another, so the
            // track ends here.
            if (_frame->ch_layout.nb_channels != channels || _frame->format != format) break;
            // An upper bound for each channel. The vector grows by it and is then cut to what
            // really came: 1024 samples at 44100 Hz give about 1115 for each channel. An error
            // counts as none.
            const int room = std::max(AV(swr_get_out_samples)(made, _frame->nb_samples), 0);
            const std::size_t start = samples.size();
            samples.resize(start + std::size_t(room) * SoundChannels);
            auto* out = reinterpret_cast<uint8_t*>(samples.data() + start);
            const int count = AV(swr_convert)(made, &out, room, const_cast<const uint8_t**>(_frame->extended_data),
                                              _frame->nb_samples);
            samples.resize(start + std::size_t(std::max(count, 0)) * SoundChannels);
        }
        return samples;
    }

private:
    // Comes first, since `_stream` is taken from it and points into it.
    Held<AVFormatContext> _format;
    const AVStream* _stream;
    Held<AVCodecContext> _codec;
    Held<AVPacket> _packet{AV(av_packet_alloc)()};
    Held<AVFrame> _frame{AV(av_frame_alloc)()};
    Held<SwsContext> _scaler;
};

VideoFile::VideoFile(const std::string& file) : _file(file) {
    auto format = Open(file);
    const auto streams = StreamsOf(*format, AVMEDIA_TYPE_VIDEO);
    Need(!streams.empty(), file + " has no pictures");
    _pictures = std::make_unique<Stream>(std::move(format), streams.front());
}

// Defined here, where Stream is a complete type that the unique_ptr can delete.
VideoFile::~VideoFile() = default;

// FFmpeg counts in millionths: 5500000 is 5.5 seconds. An unknown length is a large negative
// number and becomes 0.
double VideoFile::Length() const {
    return std::max(double(_pictures->Format().duration) / AV_TIME_BASE, 0.0);
}

std::vector<std::vector<int16_t>> VideoFile::ReadSoundTracks() const {
    std::vector<std::vector<int16_t>> tracks;
    for (int index : StreamsOf(_pictures->Format(), AVMEDIA_TYPE_AUDIO))
        if (tracks.size() < MostTracks) tracks.push_back(Stream(Open(_file), index).ReadSamples());
    return tracks;
}

// Pictures that are too early are still decoded, since later ones may build on them, but are
// spared the conversion to RGBA.
std::optional<VideoFile::Frame> VideoFile::NextFrame(double notBefore) {
    while (_pictures->Advance())
        if (_pictures->Time() >= notBefore) return Frame{_pictures->Time(), _pictures->ToPicture()};
    return std::nullopt;
}

}
