using System.Net;

namespace Rollendra.Game.Workshop;

/// <summary>Converts HTTP status codes to texts for error messages.</summary>
internal static class HttpStatus
{
    public static bool IsSuccess(int status) => status is >= 200 and <= 299;

    /// <summary>Returns the name and the number, for example "[NotFound: 404]".</summary>
    public static string Describe(int status) => $"[{Name(status)}: {status}]";

    /// <summary>
    /// Returns the name in RFC 2616, or the number if it has none there. Some names are listed here, because <see cref="HttpStatusCode"/>
    /// has two names for these numbers.
    /// </summary>
    private static string Name(int status) => status switch
    {
        300 => "MultipleChoices",
        301 => "MovedPermanently",
        302 => "Found",
        303 => "SeeOther",
        307 => "TemporaryRedirect",
        100 or 101 or 304 or 305 or (>= 400 and <= 417) or (>= 500 and <= 505) => ((HttpStatusCode)status).ToString(),
        _ => status.ToString(),
    };
}
