/*
 * Builds a small slot scene from exposed assets and plays a round in it. The reel, wheel and list
 * create their children in Awake, so their exposed fields must be filled by then. Play starts the
 * reels together, waits for them all, then turns the wheel and lets the coins fly as routines of
 * their own. The coins add to a shared sum, which Play watches to learn that the last one has
 * landed.
 */
#include "tests/journeys/Showroom.h"

#include "runtime/core/Motion.h"
#include "runtime/core/Tween.h"
#include "runtime/data/Format.h"
#include "runtime/templates/Expose.h"

namespace Tests {

namespace {

constexpr float CellHeight = 1.95f, SymbolScale = 0.7f;
constexpr int Rows = 3, Turns = 4;
constexpr int CoinCount = 12;
constexpr int RowCount = 12;
constexpr double CoinValue = 1250;

}

void ShowroomReel::Awake() {
    // One cell more than the rows, so that a symbol can slide in while another slides out.
    for (int i = 0; i <= Rows; ++i) {
        auto& cell = SceneObject::Create("Cell", &Object()).Add<SpriteRenderer>();
        cell.Object().SetLocalScale(SymbolScale);
        cell.SetMaskMode(MaskMode::Inside);
        _cells.push_back(&cell);
    }
    Place(0);
}

void ShowroomReel::Place(float turned) {
    _turned = turned;
    // With turned at 2.25, cell 0 shows symbol 2 at -1.25 cells and cell 1 symbol 3 at -0.25.
    // Turned must not be negative, as the index is cast to an unsigned type.
    int passed = int(std::floor(turned));
    for (int i = 0; i <= Rows; ++i) {
        _cells[std::size_t(i)]->SetSprite(_symbols[std::size_t(passed + i) % _symbols.size()]);
        _cells[std::size_t(i)]->Object().SetLocalPosition({0, (float(i + passed) - turned - 1) * CellHeight});
    }
}

std::string ShowroomReel::Middle() const {
    return _symbols[std::size_t(std::lround(_turned) + 1) % _symbols.size()]->name;
}

Routine ShowroomReel::Spin(float seconds, std::string symbol) {
    auto wanted = std::find_if(_symbols.begin(), _symbols.end(), [&](auto& s) { return s->name == symbol; });
    auto count = int(_symbols.size());
    // Lands one short of the wanted index, because the middle shows the symbol after those gone
    // by. With 5 symbols, turned at 2 and index 3 wanted, the end is (0 + 4) * 5 + 3 - 1 = 22, and
    // Middle reads 23 % 5 = 3.
    int end = (int(_turned) / count + Turns) * count + int(wanted - _symbols.begin()) - 1;
    co_await Tween::Value(*this, _turned, float(end), seconds, [this](float turned) { Place(turned); })
        .SetEase(Ease::OutBack)
        .Done();
}

void ShowroomWheel::Awake() {
    for (std::size_t i = 0; i < _prizes.size(); ++i) {
        auto& prize = SceneObject::Create("Prize", &Object()).Add<SpriteRenderer>();
        float turn = 360 * float(i) / float(_prizes.size());
        prize.SetSprite(_prizes[i]);
        prize.Object().SetLocalScale(0.36f);
        prize.Object().SetLocalRotation(-turn);
        prize.Object().SetLocalPosition({1.5f * std::sin(Radians(turn)), 1.5f * std::cos(Radians(turn))});
    }
}

Routine ShowroomWheel::Turn(int prize, float seconds) {
    // Starting from zero makes the target below two full turns plus the prize's own angle,
    // whatever the last turn left: prize 3 of 8 gives 720 + 135 = 855.
    Object().SetLocalRotation(0);
    co_await Tween::Rotate(Object(), 720 + 360 * float(prize) / float(_prizes.size()), seconds)
        .SetEase(Ease::InOutCubic)
        .Done();
}

void ShowroomList::Awake() {
    for (int i = 1; i <= RowCount; ++i) {
        SceneObject& row = Instantiate(*_row, Object());
        row.SetName("Row " + std::to_string(i));
        row.GetInChildren<Text>(true)->SetText("Player " + std::to_string(i));
        row.SetActive(true);
    }
}

Routine Showroom::Play() {
    if (_isPlaying) co_return;
    _isPlaying = true;
    std::vector<RoutineHandle> spins;
    for (std::size_t i = 0; i < _reels.size(); ++i)
        spins.push_back(StartRoutine(_reels[i]->Spin(1 + 0.4f * float(i), "seven")));
    for (auto& spin : spins)
        co_await spin.Done();
    _burst->Play();
    co_await _wheel->Turn(3, 1.5f);
    _chest->Play(0, "win", false);
    _chest->Queue(0, "idle", true);
    for (int i = 0; i < CoinCount; ++i)
        StartRoutine(FlyCoin(0.05f * float(i)));
    co_await Until([this] { return _coins == CoinCount * CoinValue; });
    co_await Seconds(0.5);
    _isPlaying = false;
}

Routine Showroom::FlyCoin(float delay) {
    co_await Seconds(delay);
    SceneObject& coin = Instantiate(*_coin, Object());
    coin.SetActive(true);
    Vec3 from = _wheel->Object().Position(), to = _balance->Object().Position();
    co_await Tween::Value(
        coin, 0, 1, 0.8f,
        [=, &coin](float t) { coin.SetPosition(Bezier(from, from + Vec3(0, 3), to + Vec3(3, 0), to, t)); })
        .SetEase(Ease::InQuad)
        .Done();
    coin.Destroy();
    _coins += CoinValue;
    // Coins set off 0.05 seconds apart but a roll takes 0.3, so the former roll must stop or
    // several would write the text at once.
    Tween::StopAll(*_balance);
    Tween::Number(*_balance, _coins - CoinValue, _coins, 0.3f,
                  [this](double coins) { _balance->SetText(FormatNumber(coins, "N0")); });
}

EXPOSE(ShowroomReel, Component, _symbols)
EXPOSE(ShowroomWheel, Component, _prizes)
EXPOSE(ShowroomList, Component, _row)
EXPOSE(Showroom, Component, _reels, _wheel, _coin, _balance, _burst, _chest, Play)

}
