using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>Decides what the cards of a player grid look like.</summary>
public abstract class CardFormatter : Component
{
    public abstract void PopulateCard(Player player, ColorCard card);

    /// <summary>For a place that nobody has taken.</summary>
    public abstract void EmptyCard(ColorCard card);
}
