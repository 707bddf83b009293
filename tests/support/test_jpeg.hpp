// JPEG pictures by way of libjpeg, for what runs on this machine alone.
#pragma once

#include <cstdio>
// It needs the header above.
#include <jpeglib.h>

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <random>
#include <span>
#include <vector>

struct test_jpeg_form {
    int width;
    int height;
    int quality = 87;
    // Of the brightness beside the colours; 0 for a grey picture.
    int across = 2;
    int down = 2;
    int restart_interval = 0;
    bool is_progressive = false;
    bool is_cmyk = false;
    // Red, green and blue as they are, and whether the file says so in Adobe's way.
    bool is_rgb = false;
    bool has_adobe_mark = true;
};

// Soft shapes with the noise of a camera. Its file is as long as a photo's of this size.
inline std::vector<std::uint8_t> test_photo(const test_jpeg_form& form)
{
    std::mt19937 random(1);
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < form.height; ++y)
        for (int x = 0; x < form.width; ++x)
            for (int i = 1; i <= 3; ++i)
                pixels.push_back(static_cast<std::uint8_t>(
                    120 + 60 * std::sin(x * 0.01 * i + y * 0.003) + 40 * std::sin(y * 0.05 + x * x * 0.0001) +
                    ((x / 40 + y / 30) % 5 == 0 ? 20 : 0) + static_cast<double>(random() % 9)));
    return pixels;
}

// The pixels have as many bytes as the form has components.
inline std::vector<std::uint8_t> encode_jpeg(const test_jpeg_form& form, std::span<const std::uint8_t> pixels)
{
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* data = nullptr;
    unsigned long length = 0;
    jpeg_mem_dest(&jpeg, &data, &length);
    jpeg.image_width = static_cast<JDIMENSION>(form.width);
    jpeg.image_height = static_cast<JDIMENSION>(form.height);
    jpeg.input_components = form.is_cmyk ? 4 : form.across == 0 ? 1 : 3;
    jpeg.in_color_space = form.is_cmyk ? JCS_CMYK : form.across == 0 ? JCS_GRAYSCALE : JCS_RGB;
    jpeg_set_defaults(&jpeg);
    if (form.is_rgb) {
        jpeg_set_colorspace(&jpeg, JCS_RGB);
        jpeg.write_Adobe_marker = form.has_adobe_mark ? TRUE : FALSE;
        // Behind the mark, the components' names don't tell it as well.
        for (int i = 0; i < 3 && form.has_adobe_mark; ++i)
            jpeg.comp_info[i].component_id = i + 1;
    }
    jpeg_set_quality(&jpeg, form.quality, TRUE);
    if (form.across != 0) {
        jpeg.comp_info[0].h_samp_factor = form.across;
        jpeg.comp_info[0].v_samp_factor = form.down;
    }
    jpeg.restart_interval = static_cast<unsigned>(form.restart_interval);
    if (form.is_progressive)
        jpeg_simple_progression(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    const std::size_t row_length =
        static_cast<std::size_t>(form.width) * static_cast<std::size_t>(jpeg.input_components);
    while (jpeg.next_scanline < jpeg.image_height) {
        JSAMPROW row = const_cast<JSAMPROW>(&pixels[jpeg.next_scanline * row_length]);
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    std::vector<std::uint8_t> file(data, data + length);
    std::free(data);
    return file;
}

struct test_picture {
    int width;
    int height;
    std::vector<std::uint8_t> rgb;
};

// Without smoothing between blocks, as this program shows them.
inline test_picture decode_jpeg(std::span<const std::uint8_t> file, int scale = 0)
{
    jpeg_decompress_struct jpeg{};
    jpeg_error_mgr errors{};
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, TRUE);
    jpeg.scale_num = 1;
    jpeg.scale_denom = 1U << scale;
    jpeg.do_fancy_upsampling = FALSE;
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    test_picture picture{static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height), {}};
    const std::size_t row_length = std::size_t{3} * jpeg.output_width;
    picture.rgb.resize(row_length * jpeg.output_height);
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = &picture.rgb[jpeg.output_scanline * row_length];
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    return picture;
}
