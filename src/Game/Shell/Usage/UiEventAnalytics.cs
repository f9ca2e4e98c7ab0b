using System.Globalization;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Sends an analytics event whenever the user uses a control.</summary>
public sealed class UiEventAnalytics : Component
{
    public Component? Component { get; set; }

    /// <summary>The part of the event name that identifies the control.</summary>
    public string EventId { get; set; } = "";

    public static void Watch(Component control, string eventId)
    {
        var watcher = control.GetOrAddComponent<UiEventAnalytics>();
        watcher.Component = control;
        watcher.EventId = eventId;
    }

    /// <summary>Subscribes to the control's events. The type of the control determines which ones.</summary>
    protected override void Start()
    {
        switch (Component)
        {
            case ListView list:
                list.Values.OnValueChanged += chosen =>
                    Report("switchbox_", ("Selected", string.Join(',', chosen)), ("List", string.Join(',', list.List.Value)));
                break;
            case SwitchToggle toggle:
                toggle.OnValueChanged += on => Report("switch_toggle_", ("IsOn", on.ToString()));
                break;
            case BWSlider slider:
                slider.OnValueChanged += value =>
                    Report("slider_", ("Value", Number(value)), ("Min", Number(slider.Min)), ("Max", Number(slider.Max)));
                break;

            // "cliclable" is part of the event names. Don't correct it, or the names would change.
            case IClickable clickable:
                clickable.OnClick += () => Analytics.Log("cliclable_" + EventId);
                break;
        }
    }

    private static string Number(float value) => value.ToString(CultureInfo.InvariantCulture);

    private void Report(string kind, params (string Name, object Value)[] parameters) =>
        Analytics.Log(kind + EventId, parameters.ToDictionary());
}
