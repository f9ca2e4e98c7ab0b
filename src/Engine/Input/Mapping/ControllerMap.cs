namespace Rollendra.Engine.Input;

/// <summary>A group of bindings for one controller.</summary>
public sealed class ControllerMap
{
    public string Category { get; set; } = "";
    public string Layout { get; set; } = "";
    public List<ElementBinding> Bindings { get; set; } = [];
}
