namespace Rollendra.Game.Ui;

/// <summary>What lies over what, the lowest first.</summary>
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
