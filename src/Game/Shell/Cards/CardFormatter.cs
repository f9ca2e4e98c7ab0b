using Rollendra.Game.Data;

namespace Rollendra.Game.Shell;

/// <summary>Sets the look of the cards in a <see cref="PlayerGrid"/>.</summary>
public abstract class CardFormatter : Component
{
    public abstract void PopulateCard(Player player, ColorCard card);

    /// <summary>Called instead of PopulateCard for an unused player slot.</summary>
    public abstract void EmptyCard(ColorCard card);
}
