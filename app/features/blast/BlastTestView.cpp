/*
 * Passes presses on the test panel on as commands and changes nothing of the event itself. Start
 * connects the buttons; the close button merely hides the panel, so Toggle can bring it back with
 * its connections in place.
 */
#include "app/Runtime.h"
#include "runtime/streams/Command.h"
#include "runtime/ui/Button.h"

namespace App {

// A panel for testers, which says what was pressed.
class BlastTestView : public Component {
public:
    void SetActive(bool active) { Object().SetActive(active); }
    void Toggle() { SetActive(!Object().IsActive()); }

    Command<> OnExtraTurnAdd, OnExtraTurnRemove, OnNextBoard;

private:
    void Start() override {
        _addButton->onClick.Add(*this, [this] { OnExtraTurnAdd.Execute(); });
        _removeButton->onClick.Add(*this, [this] { OnExtraTurnRemove.Execute(); });
        _nextBoardButton->onClick.Add(*this, [this] { OnNextBoard.Execute(); });
        _closeButton->onClick.Add(*this, [this] { SetActive(false); });
    }

    Ref<Button> _addButton, _removeButton, _nextBoardButton, _closeButton;
};

// Start uses these references without a check, so they must be set before it runs.
EXPOSE(BlastTestView, Component, _addButton, _removeButton, _nextBoardButton, _closeButton)

}
