namespace Rollendra.Engine.Scene;

/// <summary>A plain object that knows best how to copy itself for a copied component.</summary>
public interface ICopied
{
    object Copy();
}
