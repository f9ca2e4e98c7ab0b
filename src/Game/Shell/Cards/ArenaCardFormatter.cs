using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>Shows arena players in a paler shade of their colours, and unused player slots as dark cards.</summary>
public sealed class ArenaCardFormatter : CardFormatter
{
    public override void PopulateCard(Player player, ColorCard card)
    {
        card.Color = Extensions.hexToColor(player.Color).TransformHSV(H: 0, S: 0.7f, V: 1);
        card.Label = player.Name ?? "";
    }

    public override void EmptyCard(ColorCard card)
    {
        card.Color = Color.Black.WithAlpha(0.4f);
        card.Label = "";
    }
}
