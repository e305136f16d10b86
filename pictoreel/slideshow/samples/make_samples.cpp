// Paints the sample photos and plays the sample tune: make_samples FOLDER writes NAME.ppm and tune.wav there.
// samples.sh beside this file turns them into the files that lie in this folder.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <numbers>
#include <string>
#include <vector>

namespace {

// Channels run from 0 to 1 for black to full, but sums may go beyond; only WritePicture clamps
// them.
struct Color {
    double r, g, b;
};

Color operator*(Color c, double f)
{
    return {c.r * f, c.g * f, c.b * f};
}
Color operator+(Color a, Color b)
{
    return {a.r + b.r, a.g + b.g, a.b + b.b};
}
// A way of 0 gives a, 1 gives b. It is not clamped, so callers keep it in range, often through
// Smooth.
Color Mix(Color a, Color b, double way)
{
    return a * (1 - way) + b * way;
}
// Level at both ends, so blends begin and end without a visible edge. Callers use it as a soft
// step, where the factor in the argument sets how narrow the step is.
double Smooth(double x)
{
    x = std::clamp(x, 0.0, 1.0);
    return x * x * (3 - 2 * x);
}

// Gives the same value in [0, 1) for the same arguments, so each run paints the same pictures.
// Unsigned arithmetic makes the overflow harmless, also for negative coordinates.
double Hash(int x, int y, int seed)
{
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(seed) * 2246822519u;
    h = (h ^ h >> 13) * 1274126177u;
    return ((h ^ h >> 16) & 0xFFFFFF) / double(0x1000000);
}

double Noise(double x, double y, int seed)
{
    // Rounds down rather than towards zero, as upright pictures begin at a negative y and x - ix
    // must stay within 0 and 1.
    int const ix = int(std::floor(x)), iy = int(std::floor(y));
    double const fx = Smooth(x - ix), fy = Smooth(y - iy);
    double const top = std::lerp(Hash(ix, iy, seed), Hash(ix + 1, iy, seed), fx);
    double const bottom = std::lerp(Hash(ix, iy + 1, seed), Hash(ix + 1, iy + 1, seed), fx);
    return std::lerp(top, bottom, fy);
}

// The weights halve from 0.5 on, so four octaves stay below 0.9375 with their middle near 0.47.
// That is why callers take away some 0.42 or 0.46 to get values on both sides of zero.
double Clouds(double x, double y, int seed, int octaves)
{
    double sum = 0, weight = 0.5;
    for (int i = 0; i < octaves; i++, weight /= 2, x *= 2.03, y *= 2.03)
        sum += weight * Noise(x, y, seed + i);
    return sum;
}

// The sun's place and size are in units of the picture's smaller side. Stars and snow are
// strengths, with 0 for none.
struct Scene {
    const char* name;
    int width, height;
    Color zenith, horizon, sun, haze, ground;
    double sun_x, sun_y, sun_size;
    double cloudiness, stars, snow;
    int seed;
};

constexpr Scene kScenes[] = {
    {"1-morning", 1600, 1200, {.28, .50, .82}, {.98, .84, .70}, {1, .95, .80}, {.80, .80, .86}, {.16, .32, .16}, .72,
        .46, .030, .55, 0, 0, 11},
    {"2-summit", 1600, 1200, {.10, .30, .66}, {.66, .82, .95}, {1, 1, .94}, {.62, .74, .88}, {.20, .22, .26}, .22, .16,
        .022, .35, 0, 1, 27},
    {"3-valley", 1200, 1600, {.22, .52, .85}, {.86, .93, .96}, {1, .98, .85}, {.74, .84, .86}, {.12, .38, .12}, .70,
        .12, .026, .75, 0, 0, 41},
    {"4-evening", 1600, 1200, {.20, .14, .38}, {.99, .50, .22}, {1, .82, .45}, {.72, .36, .34}, {.10, .07, .12}, .40,
        .52, .055, .70, 0, 0, 58},
    {"5-night", 1600, 1200, {.01, .02, .08}, {.10, .16, .32}, {.95, .96, 1}, {.08, .12, .24}, {.01, .02, .04}, .66, .22,
        .034, .25, 1, 1, 73},
};

// In a picture 1200 high the water begins at about row 888; in an upright one, which starts at
// -0.2, at about row 1128.
constexpr double kWaterLine = 0.74;

// The landscape at a point; x and y run from 0 to 1 over the picture's smaller side.
Color Sky(const Scene& scene, double x, double y)
{
    // The clamp also keeps negative heights from pow, which would give no number for them with
    // this exponent.
    Color color = Mix(scene.zenith, scene.horizon, std::pow(std::clamp(y / 0.62, 0.0, 1.0), 1.6));
    if (scene.stars > 0) {
        // The sky is cut into cells of 1/420, and about one in 400 has a star. Its brightness
        // grows from 0 to at most 0.75.
        double const star = Hash(int(x * 420), int(y * 420), scene.seed);
        color = color + Color{1, 1, 1} * (star > 0.9975 ? (star - 0.9975) * 300 : 0);
    }
    double const far = std::hypot(x - scene.sun_x, y - scene.sun_y);
    color = color + scene.sun * (0.35 * std::exp(-far * 5.5));
    color = Mix(color, scene.sun, Smooth((scene.sun_size - far) * 220));
    double const cloud = Clouds(x * 2.2 + 3, y * 6.5, scene.seed, 6);
    // Clouds begin where the noise exceeds 0.78 - 0.42 * cloudiness, which is 0.465 for a
    // cloudiness of 0.75. They fade out between the heights 0.5 and 0.67.
    double const cover = Smooth((cloud - 0.78 + scene.cloudiness * 0.42) * 3.2) * 0.8;
    return Mix(color, Mix(scene.haze, scene.sun, 0.55) * 1.02, cover * (1 - Smooth((y - 0.5) * 6)));
}

Color Land(const Scene& scene, double x, double y)
{
    constexpr int kRidges = 6;
    // Goes from the nearest ridge to the farthest; the first one that reaches up to the point
    // hides the rest, so the loop ends there.
    for (int ridge = kRidges - 1; ridge >= 0; ridge--) {
        double const near = double(ridge) / (kRidges - 1);
        double const rough = std::lerp(1.6, 3.4, near);
        double const profile = Clouds(x * rough + ridge * 7.3, ridge, scene.seed + ridge * 5, 8);
        // y grows downwards, so taking away from the line raises the ridge. Far ridges start
        // higher and vary more.
        double const line = std::lerp(0.44, 0.76, near) - (profile - 0.42) * std::lerp(0.62, 0.22, near);
        if (y < line)
            continue;
        double const depth = y - line;
        double const light = Clouds(x * 26 + ridge, y * 26, scene.seed + 9, 4) - 0.42;
        Color color = Mix(scene.haze, scene.ground, std::pow(near, 0.8)) * (1 + light * std::lerp(0.25, 1.3, near));
        // Snow lies only close below the ridge line, with an edge frayed by the light's noise, and
        // none on the nearest ridge.
        double const snow = scene.snow * Smooth((0.075 - depth + light * 0.13) * 28) * (1 - near);
        color = Mix(color, Mix(scene.haze, {1, 1, 1}, 0.75) * (1 - scene.stars * 0.6), snow);
        return Mix(color, scene.haze, Smooth(depth * 2.2) * 0.45 * (1 - near));
    }
    return Sky(scene, x, y);
}

Color Paint(const Scene& scene, double x, double y)
{
    if (y < kWaterLine)
        return Land(scene, x, y);
    // Water is the land mirrored at the water line and shaken by noise. The division makes ripples
    // finest at the far shore and broader towards the viewer.
    double const depth = y - kWaterLine;
    double const wave =
        (Clouds(x * 9, depth * 160 / (1 + depth * 14), scene.seed + 3, 4) - 0.46) * (0.03 + depth * 0.25);
    Color const mirrored = Land(scene, x + wave * 0.4, std::max(0.0, kWaterLine - depth * 1.15 + wave));
    return Mix(mirrored * 0.82, scene.zenith * 0.5, 0.18 + depth * 0.9);
}

void WritePicture(const std::string& folder, const Scene& scene)
{
    std::ofstream file(folder + "/" + scene.name + ".ppm", std::ios::binary);
    file << "P6\n" << scene.width << ' ' << scene.height << "\n255\n";
    // Both coordinates are divided by the same side, so the sun stays round. A picture of 1600 by
    // 1200 has x up to 1.33; one of 1200 by 1600 has y from -0.2 to 1.13.
    double const size = std::min(scene.width, scene.height);
    double const top = scene.height > scene.width ? -0.2 : 0;
    for (int y = 0; y < scene.height; y++) {
        for (int x = 0; x < scene.width; x++) {
            Color const color = Paint(scene, x / size, top + y / size);
            // Shifts the three channels alike by up to 1.5 of 255 steps, which breaks up bands in
            // the smooth sky.
            double const grain = (Hash(x, y, 1) - 0.5) * 0.012;
            for (double channel : {color.r, color.g, color.b})
                file.put(char(uint8_t(std::clamp((channel + grain) * 255, 0.0, 255.0))));
        }
    }
}

// A slow round of four chords, plucked, with a melody above; it ends where it began, so it can be repeated.
std::vector<double> Tune(int rate)
{
    constexpr double kBeat = 0.5;
    constexpr int kChords[4][4] = {{48, 55, 60, 64}, {45, 52, 57, 60}, {41, 48, 53, 57}, {43, 50, 55, 59}};
    constexpr int kMelody[32] = {76, 0, 74, 72, 0, 67, 72, 0, 72, 0, 71, 69, 0, 64, 69, 0, 69, 0, 72, 77, 0, 76, 72, 0,
        74, 0, 71, 67, 0, 71, 74, 0};
    std::vector<double> sound(size_t(64 * kBeat * rate));
    auto pluck = [&](double beat, int note, double loudness, double decay) {
        // Note 69 is 440 Hz and twelve notes make an octave, so 57 gives 220 Hz.
        double const pitch = 440 * std::exp2((note - 69) / 12.0);
        for (int i = 0; i < int(4 * rate); i++) {
            double const t = double(i) / rate;
            double value = 0;
            for (int partial = 1; partial <= 5; partial++)
                value += std::sin(2 * std::numbers::pi * pitch * partial * t) * std::exp(-t * decay * partial) /
                    (partial * partial);
            // What rings past the end is added at the beginning, which makes the repeat seamless.
            // The last note starts at 31.75 s and rings on until 3.75 s of the next round.
            size_t const at = (size_t(beat * kBeat * rate) + i) % sound.size();
            // The first 5 ms rise from silence, as a sudden start would click.
            sound[at] += value * loudness * std::min(1.0, t * 200);
        }
    };
    for (int beat = 0; beat < 64; beat++) {
        const int* const chord = kChords[beat / 8 % 4];
        pluck(beat, chord[beat % 4], 0.16, 1.4);
        pluck(beat + 0.5, chord[(beat + 2) % 4] + 12, 0.07, 2.2);
        // A 0 is a rest. In the second half the third beat of each four sounds an octave lower:
        // beat 34 plays 62 instead of 74.
        if (int const note = kMelody[beat % 32])
            pluck(beat, note - (beat >= 32 && beat % 4 == 2 ? 12 : 0), 0.15, 1.1);
    }
    return sound;
}

void WriteTune(const std::string& folder)
{
    constexpr uint32_t kRate = 44100;
    std::vector<double> const sound = Tune(kRate);
    std::ofstream file(folder + "/tune.wav", std::ios::binary);
    // Writes the lowest byte first, as WAV demands, whatever the machine's own order.
    auto number = [&](uint32_t value, int bytes) {
        for (; bytes > 0; bytes--, value >>= 8)
            file.put(char(value));
    };
    // Two channels of two bytes: 32 s at 44100 make 5644800 bytes. The RIFF length adds the 36
    // header bytes that follow it.
    uint32_t const size = uint32_t(sound.size()) * 4;
    file << "RIFF";
    number(36 + size, 4);
    file << "WAVEfmt ";
    // In order: length of this chunk, plain PCM, channels, rate, bytes per second, bytes per frame
    // and bits per sample.
    for (auto [value, bytes] : {std::pair(16u, 4), {1, 2}, {2, 2}, {kRate, 4}, {kRate * 4, 4}, {4, 2}, {16, 2}})
        number(value, bytes);
    file << "data";
    number(size, 4);
    size_t const echo = kRate / 60;
    for (size_t i = 0; i < sound.size(); i++) {
        // The sound of 735 samples before, stronger on the second side, gives width. Adding the
        // size first keeps the unsigned index from going below zero.
        double const late = sound[(i + sound.size() - echo) % sound.size()];
        for (double side : {sound[i] + late * 0.35, sound[i] * 0.35 + late})
            number(uint16_t(int16_t(std::clamp(side, -1.0, 1.0) * 30000)), 2);
    }
}

}

int main(int count, char** arguments)
{
    if (count != 2)
        return 2;
    for (auto& scene : kScenes)
        WritePicture(arguments[1], scene);
    WriteTune(arguments[1]);
}
