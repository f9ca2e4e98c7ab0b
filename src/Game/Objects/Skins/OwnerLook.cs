using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Objects;

/// <summary>Paints a marble in its player's colour.</summary>
public sealed class OwnerLook : Component
{
    public MarbleRenderer marble = null!;

    /// <summary>Paints the patches or bands, not the whole.</summary>
    public bool paintsSecondColor;

    /// <summary>Each slot has another kind of marble too, for those who tell colours apart badly.</summary>
    public bool changesKind;

    protected override void Start()
    {
        if (GetComponent<Skin>()?.Player?.Owner is not { } owner) return;
        var color = Extensions.hexToColor(owner.Color);
        if (paintsSecondColor) marble.SecondColor = color;
        else marble.Color = color.WithAlpha(marble.Color.a);
        if (changesKind) marble.Look = (MarbleLook)Math.Clamp(owner.Slot - PlayerSlot.P1, 0, (int)MarbleLook.Plastic);
    }
}
