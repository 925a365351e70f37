// The lobbies and their machines.
#pragma once

#include "app/net/models/LobbyData.h"
#include "app/net/responses/IResponseService.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/Property.h"

namespace App {

struct ZoneLoginResponse;

class IMachineDataManager {
public:
    virtual ~IMachineDataManager() = default;

    virtual const Property<std::vector<MachinePtr>>& LobbyMachines() const = 0; // once for each tile
    // Set after LobbyMachines. Includes a favorites lobby whenever the server sends more than one
    // lobby, though it may have no tiles.
    virtual const Property<std::vector<LobbyData>>& Lobbies() const = 0;

    // The first entry in column 0 of the first lobby; none when there is no lobby, or that column
    // is missing or empty.
    virtual MachinePtr FirstMachine() const = 0;
    // The first match in lobby order, which for a favorite may be the copy with the small icon.
    virtual MachinePtr GetMachineData(int64_t id) const = 0; // none when unknown
    virtual MachinePtr GetMachineData(std::string_view clientName) const = 0;
    virtual int64_t GetUnlockLevel(int64_t id) const = 0; // 1 when unknown
    virtual int64_t GetUnlockLevel(std::string_view clientName) const = 0;
};

class MachineDataManager : public IMachineDataManager, public IInitializable, public Owner {
public:
    void Initialize() override;

    const Property<std::vector<MachinePtr>>& LobbyMachines() const override { return _lobbyMachines; }
    const Property<std::vector<LobbyData>>& Lobbies() const override { return _lobbies; }
    MachinePtr FirstMachine() const override;
    MachinePtr GetMachineData(int64_t id) const override;
    MachinePtr GetMachineData(std::string_view clientName) const override;
    int64_t GetUnlockLevel(int64_t id) const override;
    int64_t GetUnlockLevel(std::string_view clientName) const override;

private:
    // Takes its own copy of the list, because it changes the lobbies before publishing them.
    void SetLobbies(std::vector<LobbyData> lobbies);

    Injected<IResponseService<ZoneLoginResponse>> _loginResponses;
    Property<std::vector<MachinePtr>> _lobbyMachines;
    Property<std::vector<LobbyData>> _lobbies;
};

}
