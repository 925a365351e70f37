#include "app/ui/popups/Popup.h"

namespace App {

// Stands in for what is not ready for players yet.
class UnderConstructionPopup : public Popup {
    void ReloadLobbyClick() { ClosePopup(); }
};

EXPOSE(UnderConstructionPopup, Popup, ReloadLobbyClick)

}
