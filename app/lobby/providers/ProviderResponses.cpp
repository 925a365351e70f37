/*
 * Maps the server's JSON keys to the provider responses and registers a response service for each
 * under its command. An optional key that is absent leaves the field at its default.
 */
#include "app/lobby/providers/ProviderResponses.h"

#include "app/net/requests/ServerCommands.h"
#include "app/net/responses/BaseResponseService.h"

namespace App {

using Address = ProviderMachineUrlResponse;
// Without play_url the address stays empty, which stands for a game that does not exist.
JSON_FIELDS_DERIVED(Address, BaseResponse, Optional("play_url", &Address::Url),
                    Optional("min_blast_bet", &Address::MinBlastBet),
                    Optional("energy_progress_bar", &Address::EnergyProgress),
                    Optional("blocked_energy_progress", &Address::IsEnergyProgressBlocked))

using Props = ProviderUpdatedPropsResponse;
// The balance is required because the manager books the difference to it: read as 0, a missing one
// would take 500 from a player who has 500.
JSON_FIELDS_DERIVED(Props, BaseResponse, Optional("xp", &Props::Xp), Required("balance", &Props::Balance),
                    Optional("bet", &Props::Bet), Optional("chest", &Props::ChestWin))

JSON_FIELDS_DERIVED(ProviderUpdateBalanceResponse, BaseResponse,
                    Optional("balance", &ProviderUpdateBalanceResponse::Balance),
                    Optional("provider", &ProviderUpdateBalanceResponse::Provider))

RESPONSE_SERVICE(ProviderMachineUrlResponseService, ProviderMachineUrlResponse, ServerCommands::GetProviderMachineUrl)
RESPONSE_SERVICE(ProviderUpdatedPropsResponseService, ProviderUpdatedPropsResponse,
                 ServerCommands::ProviderUpdatedProperties)
RESPONSE_SERVICE(ProviderUpdateBalanceResponseService, ProviderUpdateBalanceResponse,
                 ServerCommands::UpdateProviderBalance)

}
