using System.Globalization;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Reports what is done with one control.</summary>
public sealed class UiEventAnalytics : Component
{
    public Component? Component { get; set; }

    /// <summary>The last part of the events' names.</summary>
    public string EventId { get; set; } = "";

    public static void Watch(Component control, string eventId)
    {
        var watcher = control.GetOrAddComponent<UiEventAnalytics>();
        watcher.Component = control;
        watcher.EventId = eventId;
    }

    /// <summary>Subscribes to what the control, depending on its kind, reports.</summary>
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
            case IClickable clickable:
                clickable.OnClick += () => Analytics.Log("cliclable_" + EventId);
                break;
        }
    }

    private static string Number(float value) => value.ToString(CultureInfo.InvariantCulture);

    private void Report(string kind, params (string Name, object Value)[] parameters) =>
        Analytics.Log(kind + EventId, parameters.ToDictionary());
}
