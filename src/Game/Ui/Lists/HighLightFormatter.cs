namespace Rollendra.Game.Ui;

/// <summary>Colours the background of a row.</summary>
public sealed class HighLightFormatter : TintStateFormatter
{
    /// <summary>The background colour of a chosen row.</summary>
    public Color OnBackgroundColor
    {
        get => SelectedColor;
        set => SelectedColor = value;
    }
}
