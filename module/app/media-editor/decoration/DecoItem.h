#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "module/QUVELO.API/catalogue/QuveloPhotoBoothCharacters.h"

/// A thing on the picture, as it is stored.
struct DecoModel {
    /// The first four are things, the rest names tools of the editor.
    enum class DecoType : int32_t {
        None,
        Music = 1,
        Character = 2,
        ImageSticker = 4,
        TextSticker = 8,
        Filter = 16,
        Background = 32,
        Others = 240,
        Trimming = 256,
        Border = 512,
        Volume = 1024,
    };

    DecoType Type = DecoType::Others;
    std::string ContentId;
    /// Of a text what it says, of a track its title.
    std::string Thumbnail;
    /// Between these it can be moved. Shares of the line, as the next two.
    float OrgBegin = 0;
    float OrgEnd = 1;
    /// Between these it is there.
    float TrimBegin = 0;
    float TrimEnd = 1;
    /// Seconds of its own motion, all runs together; 0: it has none.
    float Duration = 0;
    int32_t LoopCount = 1;
    std::vector<QuveloPhotoBoothCharacter> members;
    std::vector<float> position{0, 0, 0};
    std::vector<float> rotation{0, 0, 0, 0};
    /// How much larger than a new one; below 0 it is mirrored.
    std::vector<float> scale{0, 0, 0};
    std::vector<float> textFontColor{0, 0, 0, 0};
    std::vector<float> textBgColor{0, 0, 0, 0};

    engine::Color TextFontColor() const;
    engine::Color TextBgColor() const;
    /// Whether something can be made of it: all numbers are there, and are numbers.
    bool IsValid() const;

    friend bool operator==(const DecoModel&, const DecoModel&) = default;
};

/// A component of a thing that moves or sounds.
class IAnimationContent {
public:
    virtual ~IAnimationContent() = default;
    /// Runs since it began; the fraction is the place in the present one.
    virtual void SeekTo(float seekProgress) = 0;
    virtual void Resume() = 0;
    virtual void Pause() = 0;
};

/// A component of a thing of which more than its place must be stored.
class IStoredContent {
public:
    virtual ~IStoredContent() = default;
    virtual void Store(DecoModel& model) const = 0;
};

/// A thing that lives.
class DecoItem : public DecoModel {
public:
    /// The line is never longer, in seconds.
    static constexpr double LongestLine = 60;

    engine::Ref<engine::SceneObject> SceneObjectOnCanvas;
    bool IsSelected = false;
    bool IsCollapsed = false;

    DecoItem() = default;
    explicit DecoItem(DecoModel model) : DecoModel(std::move(model)) {}

    /// When it is there, for a new one. `begin` is a share of the line.
    void SetTime(float begin, double itemSeconds, double videoSeconds, bool extendable = true);
    /// Takes over how its object lies, its members, its colours.
    void Apply();
    bool Contains(float share) const { return TrimBegin <= share && share <= TrimEnd; }
    /// Its own motion shows what it does at this share of the line.
    void SeekTo(float share, double videoSeconds);
    void SetPlaying(bool isPlaying);

private:
    IAnimationContent* Motion() const;
};
