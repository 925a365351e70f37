// Pictures on bones, and how they move: what a Skeleton shows.
//
//     {
//       "use": "animals/Base",           // starts as another skeleton; what stands here changes or adds to it
//       "size": [300, 320],              // reference pixels, for fitting it into a place
//       "mix": 0.1,                      // seconds in which one animation goes over into the next
//       "bones": { "body": {}, "head": { "in": "body", "position": [0, 90], "rotation": 0, "scale": 1 } },
//       "slots": {                       // from back to front
//         "face": { "bone": "head", "sprite": "symbol/fox", "position": [0, 20], "scale": 0.5 },
//         "eye":  { "bone": "head", "color": "#ffffff", "pictures": { "open": "fox/eye", "shut": { "sprite": "fox/lid"
//         } } }
//       },
//       "animations": { "idle": { "loop": true, "move": { "head": { "rotation": [[0, -5], [1, 5], [2, -5]] } } } }
//     }
//
// Every bone hangs on "root", or on the one that "in" names. Without "bone" a slot takes the bone of its own name, else
// the root. A slot's "sprite" is its picture "", the first one it shows; null shows nothing.
#pragma once

#include "runtime/animation/AnimationClip.h"
#include "runtime/draw/Sprite.h"

namespace Runtime {

struct SkeletonData {
    struct Bone {
        std::string name;
        int parent = -1;
        Vec2 position;
        float rotation = 0;
        Vec2 scale{1, 1};
    };
    struct Picture {
        std::string name;
        Asset<Sprite> sprite;
        Affine place; // of the sprite's pivot, to the bone
    };
    struct Slot {
        std::string name;
        int bone = 0;
        Color color;
        std::vector<Picture> pictures;
        int first = -1; // of the pictures; -1 is none
    };
    struct Animation {
        Asset<const AnimationClip> clip;
        std::vector<int> targets;  // of its tracks: bones or slots
        std::vector<int> pictures; // of its slots, by the clip's pictures
    };

    std::vector<Bone> bones; // parents first
    std::vector<Slot> slots;
    std::vector<Animation> animations;
    float width = 0, height = 0;
    float scale = 1 / PixelsPerUnit; // world units a pixel
    float mix = 0;
    Json source;

    const Animation* Find(std::string_view animation) const; // none when missing
    float Duration(std::string_view animation) const;        // seconds; 0 when missing

    static Asset<SkeletonData> Read(JsonView json, JsonReader& reader);
};

template <>
struct AssetType<SkeletonData> {
    static constexpr std::string_view Name = "skeleton";
    static constexpr bool Threaded = false; // it loads the pictures that it names
    static Asset<SkeletonData> Read(std::string_view key, std::span<const std::byte> bytes);
};

}
