namespace Rollendra.Game.Ui;

/// <summary>Colours the ground of a row.</summary>
public sealed class HighLightFormatter : TintStateFormatter
{
    /// <summary>The ground of a chosen row.</summary>
    public Color OnBackgroundColor
    {
        get => SelectedColor;
        set => SelectedColor = value;
    }
}
