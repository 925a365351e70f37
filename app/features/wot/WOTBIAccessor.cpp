/*
 * Turns calls without arguments into analytics events and sends them through the WOTBI object that
 * WOTManager holds. Some methods first look at the manager's day counters or today's monthly gift,
 * so what they send depends on the data applied last.
 */
#include "app/features/wot/WOTBI.h"
#include "app/features/wot/WOTManager.h"

namespace App {

// The events that the screen's sequence and buttons send.
class WOTBIAccessor : public Component {
    void BI_Show() { Send(WOTBI::Show); }
    void BI_info_show() { Send("wheel_of_tavrens.info_show"); }

    void BI_offer_keep_progress() { Send("wheel_of_tavrens.offer_keep_progress"); }
    void BI_offer_keep_progress_click() { Send("wheel_of_tavrens.offer_keep_progress_click"); }
    void BI_saved_progress_purchase() { Send(WOTBI::SavedProgressPurchase); }
    void BI_give_up() { Send("wheel_of_tavrens.give_up"); }
    void BI_are_you_sure_show() { Send("wheel_of_tavrens.are_you_sure_show"); }
    void BI_are_you_sure_purchase() { Send("wheel_of_tavrens.are_you_sure_purchase"); }
    // Closing this question also counts as a reset, so two events go out, in this order.
    void BI_are_you_sure_close() {
        Send("wheel_of_tavrens.are_you_sure_close");
        Send("wheel_of_tavrens.reset");
    }

    void BI_daily_claim() { Send("wheel_of_tavrens.daily_claim"); }
    void BI_daily_collect() {
        Send("wheel_of_tavrens.daily_collect");
        // The month's last day adds a second event after the ordinary one.
        if (EndsMonth()) Send("wheel_of_tavrens.finish_monthly_round");
    }
    void BI_wedge_assigned() { Send("wheel_of_tavrens.wedge_assigned"); }

    void BI_land_on_gift() {
        // On a day without a monthly gift nothing is sent, so the call can stay in place for every
        // day.
        if (HasGift()) Send("wheel_of_tavrens.land_on_gift");
    }
    void BI_gift_show() {
        if (HasGift()) Send("wheel_of_tavrens.gift_show");
    }
    void BI_gift_open() {
        if (!HasGift()) return;
        Send("wheel_of_tavrens.gift_open");
        if (EndsMonth()) Send("wheel_of_tavrens.collect_monthly_round");
    }

    void BI_unlock_weekly_spin() {
        // Does nothing before the week's last day.
        if (_wotManager->DayOfWeek == WOTDaysOfWeek) Send("wheel_of_tavrens.unlock_weekly_spin");
    }
    void BI_weekly_spin() { Send("wheel_of_tavrens.weekly_spin"); }
    void BI_weekly_spin_collect() { Send("wheel_of_tavrens.weekly_spin_collect"); }

    // The manager creates its WOTBI in Initialize, which must have run before the first event.
    void Send(std::string_view event) { _wotManager->WOTBI->Send(event); }
    // True also for a gift whose list of rewards is empty, as only its presence counts.
    bool HasGift() const { return _wotManager->TodaysMonthlyRewards.has_value(); }
    bool EndsMonth() const { return _wotManager->DayOfMonth == WOTDaysOfMonth; }

    Injected<WOTManager> _wotManager;
};
EXPOSE(WOTBIAccessor, Component, BI_Show, BI_info_show, BI_offer_keep_progress, BI_offer_keep_progress_click,
       BI_saved_progress_purchase, BI_give_up, BI_are_you_sure_show, BI_are_you_sure_purchase, BI_are_you_sure_close,
       BI_daily_claim, BI_daily_collect, BI_wedge_assigned, BI_land_on_gift, BI_gift_show, BI_gift_open,
       BI_unlock_weekly_spin, BI_weekly_spin, BI_weekly_spin_collect)

}
