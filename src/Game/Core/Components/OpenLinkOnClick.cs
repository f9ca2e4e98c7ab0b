using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Opens a web page when its UI element is pressed.</summary>
public sealed class OpenLinkOnClick : Component, IPointerDownHandler
{
    public string link = "";

    public void OnPointerDown(PointerEvent pointer) => Desktop.OpenLink(link);
}
