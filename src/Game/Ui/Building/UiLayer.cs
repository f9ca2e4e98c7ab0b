namespace Rollendra.Game.Ui;

/// <summary>The layers of the interface, from the lowest to the topmost.</summary>
public enum UiLayer
{
    /// <summary>The scene's own display: that of a race, the main menu, an editor's panels.</summary>
    Race,
    Page,
    Dialog,
    Popup,
    Toast,
    Loading,
}
