/*
 * Passes the editor's text settings straight through to a WorldText, which holds the values, so
 * this component keeps no copy that could differ. Only the outline colour changes on the way,
 * because it is rounded. Start then claims the text's share of the level's pixel budget. The
 * properties and Start all use textField, so it must be set before them.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Shows a text in the level.</summary>
public sealed class TextBlock : Component
{
    /// <summary>Cost of a text pixel in the level's pixel budget. Image pixels cost 1: images load faster than text is drawn.</summary>
    private const int PixelWeight = 2;

    /// <summary>Set by the template.</summary>
    public WorldText textField = null!;

    [BuilderField] public string Text { get => textField.Text; set => textField.Text = value; }

    [BuilderField] public Color Color { get => textField.Color; set => textField.Color = value; }

    [BuilderField] public float FontSize { get => textField.FontSize; set => textField.FontSize = value; }

    [BuilderField] public bool AutoSize { get => textField.AutoSize; set => textField.AutoSize = value; }

    [BuilderField] public Color OutlineColor { get => textField.OutlineColor; set => textField.OutlineColor = Rounded(value); }

    [BuilderField] public float OutlineWidth { get => textField.OutlineWidth; set => textField.OutlineWidth = value; }

    [BuilderField] public bool ShadowEnabled { get => textField.ShadowEnabled; set => textField.ShadowEnabled = value; }

    [BuilderField] public Color ShadowColor { get => textField.ShadowColor; set => textField.ShadowColor = value; }

    [BuilderField] public Vector2 ShadowOffset { get => textField.ShadowOffset; set => textField.ShadowOffset = value; }

    [BuilderField] public Vector2 Size { get => textField.Size; set => textField.Size = value; }

    protected override void Start()
    {
        // A text of 10,000 pixels takes 20,000 from the budget. If that is refused, the text field
        // is switched off, but this component keeps running.
        if (!LevelBudget.Current.TryReserve(this, BudgetKind.Pixels, PixelWeight * textField.Pixels)) textField.Enabled = false;
    }

    /// <summary>Outline colours have 8 bits per channel.</summary>
    private static Color Rounded(Color color) => new(Rounded(color.r), Rounded(color.g), Rounded(color.b), Rounded(color.a));

    /// <summary>
    /// Clamps first, so 1.2 becomes 1. For 0.5, the product 127.5 rounds to the even 128, which
    /// gives 128 / 255, about 0.502.
    /// </summary>
    private static float Rounded(float value) => MathF.Round(Math.Clamp(value, 0, 1) * 255) / 255;
}
