using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Objects;

/// <summary>Paints a marble in its player's colour.</summary>
public sealed class OwnerLook : Component
{
    public MarbleRenderer marble = null!;

    /// <summary>Paints only the marble's patches or bands, not the whole marble.</summary>
    public bool paintsSecondColor;

    /// <summary>Whether each player also gets a different kind of marble, for colour-blind players.</summary>
    public bool variesLookByPlayer;

    protected override void Start()
    {
        if (GetComponent<Skin>()?.Player?.Owner is not { } owner) return;
        var color = Extensions.hexToColor(owner.Color);
        if (paintsSecondColor) marble.SecondColor = color;
        else marble.Color = color.WithAlpha(marble.Color.a);
        if (!variesLookByPlayer) return;

        // The first player gets the first kind, and so on. The kinds after Plastic belong to particular skins.
        var playerIndex = owner.Slot - PlayerSlot.P1;
        marble.Look = (MarbleLook)Math.Clamp(playerIndex, 0, (int)MarbleLook.Plastic);
    }
}
