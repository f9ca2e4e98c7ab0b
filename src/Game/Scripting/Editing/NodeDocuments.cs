namespace Rollendra.Game.Scripting;

/// <summary>What authors read about a node class in the editor's side panel.</summary>
public static class NodeDocuments
{
    /// <summary>A text with the marks that labels understand.</summary>
    public static string Read(Type nodeClass) => File.ReadAllText(
        Path.Combine(Application.AssetsFolder, "VisualScriptings", "Docs", nodeClass.GetNameWithoutGenericArity() + ".html"));
}
