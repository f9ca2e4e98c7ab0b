namespace Rollendra.Game.Scripting;

/// <summary>What authors read about a node class in the editor's side panel.</summary>
public static class NodeDocuments
{
    /// <summary>Returns a text with the markup of labels.</summary>
    public static string Read(Type nodeClass) => File.ReadAllText(
        Path.Combine(Application.AssetsFolder, "VisualScriptings", "Docs", nodeClass.GetNameWithoutGenericArity() + ".html"));
}
