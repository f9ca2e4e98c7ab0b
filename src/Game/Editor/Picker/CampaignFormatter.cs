using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a campaign's name in the label on the same object.</summary>
public sealed class CampaignFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value) =>
        GetComponent<Label>()!.Text = (value as Campaign)?.Name?.ToUpperInvariant() ?? "-- SELECT CAMPAIGN --";
}
