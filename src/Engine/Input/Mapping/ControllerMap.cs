namespace Rollendra.Engine.Input;

/// <summary>Bindings of one controller that belong together and are replaced together.</summary>
public sealed class ControllerMap
{
    public string Category { get; set; } = "";
    public string Layout { get; set; } = "";
    public List<ElementBinding> Bindings { get; set; } = [];
}
