/*
 * Plays animations of bones and slots on several tracks and draws the result. Advance moves the
 * tracks' entries, lets queued ones take over and runs calls and end handlers. ShowTracks then
 * builds _pose from the setup pose and the tracks, and Place derives from it the matrices and slot
 * order that Draw reads. Whatever touches tracks or pose calls Prepare first, which starts over
 * when the data has changed. Tracks own their entries through raw pointers and release them only
 * at the end of the frame.
 */
#include "runtime/animation/Skeleton.h"

#include "runtime/core/Log.h"
#include "runtime/templates/Expose.h"

#include <numeric>

namespace Runtime {

namespace {

// A link that is written into the memory of a deleted entry, so the list of spare rooms needs no
// memory of its own.
struct SpareRoom {
    SpareRoom* next;
};
// Shared by all skeletons and without a lock: entries must be made and deleted on one thread.
SpareRoom* spareRooms = nullptr;

void Release(SkeletonEntry*& entry) { // its own handler may be on the stack
    if (entry) World::FreeAtFrameEnd(std::exchange(entry, nullptr));
}

}

// --- entries and tracks

void* SkeletonEntry::operator new(std::size_t size) {
    // A spare room is handed out without a look at the size, so a larger class derived from
    // SkeletonEntry must not be allocated through this.
    return spareRooms ? std::exchange(spareRooms, spareRooms->next) : ::operator new(size);
}

void SkeletonEntry::operator delete(void* room) {
    if (__has_feature(address_sanitizer)) return ::operator delete(room); // it is to see who still uses one
    spareRooms = new (room) SpareRoom{spareRooms};
}

// An entry whose animation was not found answers with an empty clip, so callers need no check.
const AnimationClip& SkeletonEntry::Clip() const {
    static const AnimationClip nothing;
    return _animation ? *_animation->clip : nothing;
}

void SkeletonEntry::SetTime(double seconds) {
    _time = seconds;
    // Rounds that a jump skips count as done and are not reported as completed: with a duration of
    // 2, a jump to 5 sets 2 turns.
    _turns = _loop && Duration() > 0 ? int(seconds / Duration()) : 0;
}

SkeletonEntry& SkeletonEntry::OnComplete(Owner& owner, std::function<void()> action) {
    _onComplete.push_back(Bound(owner, std::move(action)));
    return *this;
}

void Skeleton::Track::Clear() {
    Release(now);
    Release(before);
    for (SkeletonEntry* entry : queue)
        Release(entry);
    queue.clear();
}

Skeleton::Track::~Track() {
    Clear();
}

void Skeleton::Prepare() const {
    if (_shown == _data.get()) return;
    auto& self = const_cast<Skeleton&>(*this); // what is shown follows from the fields, whoever asks first
    // Must be set before Play, which comes back here through TrackAt and would otherwise never
    // end.
    self._shown = _data.get();
    self._tracks.clear();
    if (!_data) return;
    SetUp(self._pose);
    if (!_animation.empty()) self.Play(0, _animation, _loop);
    self.ShowTracks();
}

void Skeleton::SetData(Asset<SkeletonData> data) {
    _data = std::move(data);
    // Makes Prepare start over even if the same data is set again.
    _shown = nullptr;
    Prepare();
}

void Skeleton::SetStart(std::string animation, bool loop) {
    // What plays now is not affected; this counts when Prepare next sets up the tracks.
    _animation = std::move(animation);
    _loop = loop;
}

Skeleton::Track& Skeleton::TrackAt(int index) {
    Prepare();
    if (index < 0) throw std::out_of_range("a skeleton's tracks count from 0");
    // Lower tracks that are missing are created empty. Each has its own allocation, so a Track&
    // stays valid when the list grows.
    while (_tracks.size() <= std::size_t(index))
        _tracks.push_back(std::make_unique<Track>());
    return *_tracks[std::size_t(index)];
}

SkeletonEntry* Skeleton::NewEntry(std::string_view animation, bool loop) const {
    auto* entry = new SkeletonEntry;
    entry->_name = animation;
    // An unknown name still gives an entry, which shows nothing and does not loop, so that Play
    // and Queue can return a reference.
    entry->_animation = _data ? _data->Find(animation) : nullptr;
    entry->_loop = loop && entry->_animation;
    if (!entry->_animation) Log::Error("{}: the skeleton has no animation \"{}\"", Object().Path(), animation);
    return entry;
}

void Skeleton::Begin(Track& track, SkeletonEntry* entry) {
    Release(track.before);
    // At most two entries blend: if a third starts during a fade, the first one drops out at once.
    track.before = std::exchange(track.now, entry);
    track.fade = 0;
    // Without a mix time there is no fade; this also keeps ShowTracks from dividing by zero.
    if (!_data || _data->mix <= 0) Release(track.before);
}

SkeletonEntry& Skeleton::Play(int index, std::string_view animation, bool loop) {
    Track& track = TrackAt(index);
    for (SkeletonEntry* entry : track.queue)
        Release(entry);
    track.queue.clear();
    Begin(track, NewEntry(animation, loop));
    return *track.now;
}

SkeletonEntry& Skeleton::Queue(int index, std::string_view animation, bool loop, float delay) {
    Track& track = TrackAt(index);
    SkeletonEntry* entry = NewEntry(animation, loop);
    entry->_delay = delay;
    // On an empty track the entry becomes current at once and AdvanceTrack counts its delay down.
    // Otherwise the delay is measured against the time of the entry before it.
    if (track.now)
        track.queue.push_back(entry);
    else
        Begin(track, entry);
    return *entry;
}

SkeletonEntry* Skeleton::Current(int index) {
    Prepare();
    return index >= 0 && std::size_t(index) < _tracks.size() ? _tracks[std::size_t(index)]->now : nullptr;
}

void Skeleton::Clear(int index) {
    if (Current(index)) _tracks[std::size_t(index)]->Clear();
}

void Skeleton::ClearAll() {
    Prepare();
    for (auto& track : _tracks)
        track->Clear();
}

// --- time

void Skeleton::Advance(float seconds) {
    World::CallScope scope; // what is called may destroy this
    Prepare();
    if (!_data) return;
    for (std::size_t i = 0; i < _tracks.size(); ++i)
        AdvanceTrack(i, seconds * _speed);
    ShowTracks();
}

// What is called may change the tracks, and the skeleton itself.
void Skeleton::AdvanceTrack(std::size_t index, float seconds) {
    Track& track = *_tracks[index];
    SkeletonEntry* entry = track.now; // one that is released meanwhile lasts as long as the call
    if (!entry) return;
    if (entry->_delay > 0) {
        entry->_delay -= seconds;
        if (entry->_delay > AnimationRounding) return;
        // What exceeds the delay goes into the animation: with 0.1 left and a step of 0.15, it
        // starts 0.05 in.
        seconds = std::max(-std::exchange(entry->_delay, 0.0f), 0.0f);
    }
    // Only the current entry is advanced; the one that fades out stands still in its last pose.
    if (track.before) {
        track.fade += seconds;
        if (track.fade >= _data->mix) Release(track.before);
    }
    // An entry still at time 0 does not count as ended, so that one without length can complete
    // too.
    bool hadEnded = entry->HasEnded() && entry->_time > 0;
    const float length = entry->Duration();
    const double from = entry->_time - double(entry->_turns) * length;
    entry->_time += seconds * entry->_speed;
    bool isRoundOver = false;
    if (entry->_loop && length > 0) {
        // The rounding lets a sum of steps that falls just short of the end count as a full round.
        // Several rounds within one step complete only once: a length of 0.5 and a step of 1.2
        // raise the turns by 2 but run the handlers one time.
        int turns = int((entry->_time + AnimationRounding) / length);
        isRoundOver = turns > entry->_turns;
        // The count does not fall when time runs backwards, so the same round is not reported
        // twice.
        entry->_turns = std::max(entry->_turns, turns);
    } else if (seconds > 0) {
        isRoundOver = !hadEnded && entry->_time + AnimationRounding >= double(entry->_turns + 1) * length;
        // Lifts a time that is short by rounding to the exact end.
        if (isRoundOver) entry->_time = std::max(entry->_time, double(entry->_turns + 1) * length);
    }

    if (!track.queue.empty()) {
        SkeletonEntry* next = track.queue.front();
        // A delay counts in seconds as they pass, not in the entry's own time: at entry speed 2, a
        // delay of 1.5 is due at time 3. Without a delay the next one waits for the end, or for
        // the end of the current round if this one loops.
        bool isDue = next->_delay > 0 ? entry->_time >= next->_delay * entry->_speed : isRoundOver || entry->HasEnded();
        if (isDue) {
            const double late = next->_delay > 0 ? entry->_time - next->_delay : 0;
            next->_delay = 0;
            next->_time = std::max(late, 0.0);
            track.queue.erase(track.queue.begin());
            Begin(track, next);
        }
    }

    if (!entry->Clip().calls.empty()) {
        const double to = from + seconds * entry->_speed;
        // Keeps its own handle on the clip, since a call may give the skeleton other data.
        auto animation = entry->_animation->clip;
        animation->CallsBetween(from, to, entry->_loop, [&](const AnimationClip::Call& call) { call.On(Object()); });
    }
    // Handlers come after the queue has moved on, so what they play is not replaced by a queued
    // entry in the same step. From here on `track` is not used, as the calls may have removed it.
    if (isRoundOver)
        for (std::size_t i = 0; i < entry->_onComplete.size(); ++i)
            Guarded(this, "animation end", entry->_onComplete[i]);
}

// --- pose

void Skeleton::SetUp(Pose& pose) const {
    // Needs _data. An order of 0 leaves a slot where the data has it.
    pose.bones.resize(_data->bones.size());
    pose.slots.resize(_data->slots.size());
    std::ranges::transform(_data->bones, pose.bones.begin(), [](auto& bone) {
        return BonePose{bone.position, bone.scale, bone.rotation};
    });
    std::ranges::transform(_data->slots, pose.slots.begin(), [](auto& slot) {
        return SlotPose{slot.color, slot.first, 0};
    });
}

void Skeleton::SetToSetupPose() {
    Prepare();
    if (!_data) return;
    SetUp(_pose);
    Place();
}

void Skeleton::Show(Pose& pose, const SkeletonEntry& entry) const {
    if (!entry._animation || entry._delay > 0) return;
    const AnimationClip& clip = *entry._animation->clip;
    float time = entry.TimeInRound();
    // Values are relative to the setup pose, not to what the pose holds: a setup rotation of 30
    // and a value of 15 give 45. So where two tracks move the same thing, the later one replaces
    // the earlier.
    for (std::size_t i = 0; i < clip.tracks.size(); ++i) {
        const AnimationTrack& track = clip.tracks[i];
        // Whether this index means a bone or a slot depends on the track's property.
        auto target = std::size_t(entry._animation->targets[i]);
        AnimatedValue v = track.At(time);
        switch (track.property) {
        case AnimatedProperty::Position:
            pose.bones[target].position = _data->bones[target].position + Vec2{v[0], v[1]};
            break;
        case AnimatedProperty::Rotation:
            pose.bones[target].rotation = _data->bones[target].rotation + v[0];
            break;
        case AnimatedProperty::Scale:
            pose.bones[target].scale = _data->bones[target].scale * Vec2{v[0], v[1]};
            break;
        case AnimatedProperty::Color: {
            Color& color = pose.slots[target].color;
            color = (_data->slots[target].color * Color{v[0], v[1], v[2]}).WithAlpha(color.a);
            break;
        }
        case AnimatedProperty::Alpha:
            pose.slots[target].color.a = _data->slots[target].color.a * v[0];
            break;
        case AnimatedProperty::Picture:
            // The value picks from the animation's own list, which in turn names one of the slot's
            // pictures; a negative one hides the slot.
            pose.slots[target].picture = v[0] < 0 ? -1 : entry._animation->pictures[std::size_t(v[0])];
            break;
        case AnimatedProperty::Order:
            pose.slots[target].order = int(v[0]);
            break;
        case AnimatedProperty::Active:
            break;
        }
    }
}

void Skeleton::ShowTracks() {
    if (!_data) return;
    bool isPlaying = std::ranges::any_of(_tracks, [](auto& track) { return track->now && track->now->_delay <= 0; });
    // If nothing plays, the last pose stays, so clearing the tracks does not make the skeleton
    // snap back.
    if (isPlaying) SetUp(_pose);
    for (auto& track : _tracks) {
        if (!track->now) continue;
        if (!track->before) {
            Show(_pose, *track->now);
            continue;
        }
        // Both entries are laid over the same result of the lower tracks, so what neither of them
        // moves stays unchanged by the blend.
        _fading = _pose;
        Show(_fading, *track->before);
        Show(_pose, *track->now);
        // Falls from 1 to 0: after 0.05 of a mix of 0.2, the old entry still counts 0.75.
        float left = 1 - track->fade / _data->mix;
        for (std::size_t i = 0; i < _pose.bones.size(); ++i) {
            BonePose &to = _pose.bones[i], &from = _fading.bones[i];
            to.position = Lerp(to.position, from.position, left);
            to.scale = Lerp(to.scale, from.scale, left);
            // The short way round: from 350 to 10 with half left gives 10 - 10 = 0, not 180.
            to.rotation += std::remainder(from.rotation - to.rotation, 360.0f) * left;
        }
        // Only colours blend here; picture and order switch to the new entry at once.
        for (std::size_t i = 0; i < _pose.slots.size(); ++i)
            _pose.slots[i].color = Lerp(_pose.slots[i].color, _fading.slots[i].color, left);
    }
    Place();
}

void Skeleton::Place() const {
    _bones.resize(_pose.bones.size());
    for (std::size_t i = 0; i < _bones.size(); ++i) {
        auto& [position, scale, rotation] = _pose.bones[i];
        float c = 1, s = 0;
        if (rotation != 0) sincosf(Radians(rotation), &s, &c);
        Affine own{c * scale.x, s * scale.x, -s * scale.y, c * scale.y, position.x, position.y};
        int parent = _data->bones[i].parent;
        // Parents must come before their children in the data, or a child would use a matrix that
        // is not yet computed in this pass.
        _bones[i] = parent < 0 ? own : _bones[std::size_t(parent)] * own;
    }
    _slotOrder.resize(_pose.slots.size());
    std::iota(_slotOrder.begin(), _slotOrder.end(), 0);
    // One that moves n places to the front comes after the n that it passes.
    for (std::size_t i = _slotOrder.size(); i-- > 0;) {
        int places = _pose.slots[i].order;
        if (places == 0) continue;
        auto from = std::ranges::find(_slotOrder, int(i));
        // Places beyond either end are cut off. Of four slots, slot 1 with order 2 goes from index
        // 1 to 3, which gives 0, 2, 3, 1.
        auto to = std::clamp<std::ptrdiff_t>(from - _slotOrder.begin() + places, 0, std::ssize(_slotOrder) - 1);
        if (places > 0)
            std::rotate(from, from + 1, _slotOrder.begin() + to + 1);
        else
            std::rotate(_slotOrder.begin() + to, from, from + 1);
    }
}

// --- drawing

// Maps a unit square to the slot's picture.
Affine Skeleton::ToObject(std::size_t slot, Vec2& size) const {
    // The slot must show a picture; LocalBounds skips those that have a negative index.
    auto& picture = _data->slots[slot].pictures[std::size_t(_pose.slots[slot].picture)];
    size = picture.sprite->size;
    float unit = Unit();
    return Affine{unit, 0, 0, unit} * _bones[std::size_t(_data->slots[slot].bone)] * picture.place;
}

Box Skeleton::LocalBounds() const {
    Prepare();
    Box bounds;
    if (!_data) return bounds;
    for (std::size_t slot = 0; slot < _pose.slots.size(); ++slot) {
        if (_pose.slots[slot].picture < 0) continue;
        Vec2 size;
        Affine toObject = ToObject(slot, size);
        auto& sprite = *_data->slots[slot].pictures[std::size_t(_pose.slots[slot].picture)].sprite;
        // The sprite's pivot lies at the origin of its picture. Slots that are fully transparent
        // count here too, though Draw leaves them out.
        bounds.Include(toObject.Apply(Box::FromSize(-(size * sprite.pivot), size)));
    }
    return bounds;
}

void Skeleton::Draw(DrawList& list) {
    Prepare();
    if (!_data) return;
    const Affine toWorld = Object().ToWorld() * Affine{Unit(), 0, 0, Unit()};
    Color tint = _color * list.tint;
    // Later slots cover earlier ones, so the quads must be added in this order.
    for (int index : _slotOrder) {
        auto slot = std::size_t(index);
        const SlotPose& pose = _pose.slots[slot];
        if (pose.picture < 0 || pose.color.a * tint.a <= 0) continue;
        auto& picture = _data->slots[slot].pictures[std::size_t(pose.picture)];
        const Affine m = toWorld * _bones[std::size_t(_data->slots[slot].bone)] * picture.place;
        const Sprite& sprite = *picture.sprite;
        const Vec2 from = -(sprite.size * sprite.pivot), to = from + sprite.size;
        const uint32_t packed = PackColor(pose.color * tint);
        auto out = list.Quads({sprite.texture.get(), _effect}, 1);
        auto corner = [&](std::size_t i, Vec2 place, float u, float v) {
            Vec2 at = m.Apply(place);
            out[i] = {at.x, at.y, u, v, packed, _effectAmount};
        };
        // The texture's v runs against the object's y, so the lower corners take uvMax.y.
        corner(0, from, sprite.uvMin.x, sprite.uvMax.y);
        corner(1, {to.x, from.y}, sprite.uvMax.x, sprite.uvMax.y);
        corner(2, to, sprite.uvMax.x, sprite.uvMin.y);
        corner(3, {from.x, to.y}, sprite.uvMin.x, sprite.uvMin.y);
    }
}

bool Skeleton::Has(const AnimationNeed& need) const {
    if (!_data) return false;
    // A state is an animation's name here; a call is looked for by its method name in all the
    // clips.
    if (need.kind == AnimationNeed::Kind::State) return _data->Find(need.name) != nullptr;
    return need.kind == AnimationNeed::Kind::Call && std::ranges::any_of(_data->animations, [&](auto& animation) {
               return std::ranges::any_of(animation.clip->calls,
                                          [&](auto& call) { return call.MethodName() == need.name; });
           });
}

EXPOSE(Skeleton, Drawable, _data, _animation, _loop, _speed)

}
